import { Injectable } from '@angular/core';
import { BehaviorSubject, Observable } from 'rxjs';

import type { Place } from '../../backend/places/place';

/** Tells once that the body of a place's sheet has its data. */
@Injectable({ providedIn: 'root' })
export class PlaceBottomSheetService {
  private bodyLoaded$ = new BehaviorSubject<Place | null>(null);

  /** Null, then the next place that has loaded, then the end: who waits for another asks again. */
  getBodyLoaded(): Observable<Place | null> {
    return this.bodyLoaded$.asObservable();
  }

  setBodyLoaded(place: Place): void {
    const waiting$ = this.bodyLoaded$;
    this.bodyLoaded$ = new BehaviorSubject<Place | null>(null);
    waiting$.next(place);
    waiting$.complete();
  }
}
