import { computed, inject, Signal } from '@angular/core';

import { runs } from '../../bookings/state/current-bookings';
import { CurrentBookings } from '../../bookings/state/current-bookings.service';
import { MapboxMapService, type ParkingSpot } from '../../map/state/mapbox-map.service';
import type { HomeSelection } from './home-selection';

/** Where the passenger can end his ride, as long as that goes on and he looks at nothing else. */
export function spotOfRide(selection: HomeSelection): Signal<ParkingSpot | null> {
  const bookings = inject(CurrentBookings);
  const { parkingSpot } = inject(MapboxMapService);
  return computed(() => {
    const [spot, vehicle] = [parkingSpot(), selection.vehicle()];
    if (!spot || selection.place()) return null;
    const shown = vehicle ? [bookings.rentalOf(vehicle)] : bookings.all();
    return shown.some((one) => one?.id === spot.bookingId && runs(one)) ? spot : null;
  });
}
