import { Pipe, PipeTransform } from '@angular/core';

import { money } from './money';

/** `money` for templates. */
@Pipe({ name: 'euro' })
export class EuroPipe implements PipeTransform {
  transform(price: number): string;
  transform(price: number | null | undefined): string | null;
  transform(price: number | null | undefined): string | null {
    return money(price);
  }
}
