import { inject, Injectable } from '@angular/core';
import { Observable } from 'rxjs';

import { address } from '../../core/http/address';
import { Api } from '../../core/http/api';

export interface PhoneNumberValidationResult {
  readonly valid: boolean;
  /** "MOBILE", "FIXED_LINE", "FIXED_LINE_OR_MOBILE", … */
  readonly phoneNumberType: string;
}

@Injectable({ providedIn: 'root' })
export class PhoneNumberService {
  private readonly api = inject(Api);

  validatePhoneNumber(number: string): Observable<PhoneNumberValidationResult> {
    const digits = number.replace(/(?!^\+)\D/g, '');
    return this.api.get<PhoneNumberValidationResult>(address`phoneNumber/validate/${digits}`);
  }
}
