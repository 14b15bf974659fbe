import { Pipe, PipeTransform } from '@angular/core';

import { formatPrice } from './format-price';

/** `formatPrice` for templates. */
@Pipe({ name: 'euro' })
export class EuroPipe implements PipeTransform {
  transform(price: number): string;
  transform(price: number | null | undefined): string | null;
  transform(price: number | null | undefined): string | null {
    return formatPrice(price);
  }
}
