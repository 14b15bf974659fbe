import { Injectable, Pipe, PipeTransform } from '@angular/core';

import { numberFormat } from './number-format';

const euros = numberFormat({ style: 'currency', currency: 'EUR' });

/** An amount of euros, as in "1.234,50 €". */
@Pipe({ name: 'euro' })
@Injectable({ providedIn: 'root' })
export class EuroPipe implements PipeTransform {
  transform(amount: number): string;
  transform(amount: number | null | undefined): string | null;
  transform(amount: number | null | undefined): string | null {
    return typeof amount === 'number' ? euros(amount) : null;
  }
}
