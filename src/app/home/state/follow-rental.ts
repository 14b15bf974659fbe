import { computed, inject } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { skip } from 'rxjs';

import { FreeFloatingVehicle, isBookedVehicle } from '../../backend/vehicles/free-floating-vehicle';
import type { ZenMode } from '../../core/home-mode/zen-mode';
import { backAgain$ } from './back-again';
import { stageOf } from './current-bookings';
import { CurrentBookings } from './current-bookings.service';
import { HomeModes } from './home-modes.service';
import { HomeSelection } from './home-selection';

/** The passenger may be ordering a ride there. */
const BUSY_MODES: readonly ZenMode[] = ['ON_DEMAND', 'TAXI'];

/**
 * When the rental begins, ends or changes, its vehicle tells other things than before. Who has closed
 * its sheet sees it again; who looks at something else isn't disturbed.
 */
export function followRental(): void {
  const selection = inject(HomeSelection);
  const { mode } = inject(HomeModes);
  const { rental } = inject(CurrentBookings);
  let rented: FreeFloatingVehicle | null = null;

  const stage = computed(() => stageOf(rental()));
  const shown = computed(() => {
    const [vehicle, booking] = [selection.vehicle(), rental()];
    return vehicle && booking && isBookedVehicle(vehicle, booking) ? vehicle : null;
  });
  toObservable(shown)
    .pipe(takeUntilDestroyed())
    .subscribe((vehicle) => (rented = vehicle ?? rented));
  backAgain$()
    .pipe(takeUntilDestroyed())
    .subscribe(() => selection.renewVehicle());
  toObservable(stage)
    .pipe(skip(1), takeUntilDestroyed())
    .subscribe(() => {
      if (selection.vehicle()) return selection.renewVehicle();
      const booking = rental();
      const isBusy = selection.place() || BUSY_MODES.includes(mode());
      if (isBusy || !rented || !booking || !isBookedVehicle(rented, booking)) return;
      selection.selectVehicle(rented);
    });
}
