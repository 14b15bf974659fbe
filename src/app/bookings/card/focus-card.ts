import { afterNextRender, ElementRef, inject, Injector } from '@angular/core';

import type { Booking } from '../../backend/bookings/booking';

/** For a list of cards that has grown; each has the id "booking-" and its booking's. */
export function cardFocus(): (booking: Pick<Booking, 'id'>) => void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const injector = inject(Injector);
  return ({ id }) => {
    const focus = () => host.querySelector<HTMLElement>(`#booking-${id} .whole-card`)?.focus();
    afterNextRender({ write: focus }, { injector });
  };
}
