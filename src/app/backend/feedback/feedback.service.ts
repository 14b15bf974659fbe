import { inject, Injectable } from '@angular/core';
import { Observable } from 'rxjs';

import { address } from '../../core/http/address';
import { Api } from '../../core/http/api';

@Injectable({ providedIn: 'root' })
export class FeedbackService {
  private readonly api = inject(Api);

  /** How many of five stars a customer gives the app. */
  postRating(stars: number): Observable<unknown> {
    return this.api.post(address`feedback/rating/${stars}`, {});
  }
}
