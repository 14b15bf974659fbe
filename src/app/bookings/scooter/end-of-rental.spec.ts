import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { Sessions } from '../../backend/session/sessions';
import { JANA, useBackend } from '../../backend/testing';
import { bookedVehicle } from '../../backend/vehicles/free-floating-vehicle';
import { Dialogs } from '../../core/dialog/dialogs';
import { PositionService } from '../../core/position/position.service';
import { DialogService } from '../../dialogs/dialog.service';
import { RentalDeeds } from '../../sharing/rental/rental-deeds';
import { BookingDeeds } from '../deeds/booking-deeds.service';
import { BookingChanges } from '../state/booking-changes';
import { scooterTexts } from './scooter-texts';

const SCOOTER: Booking = {
  id: 5,
  status: 'UNLOCKED',
  mobilityType: 'SCOOTER',
  bookingResourceId: 'k-1',
  provider: { id: 1, name: 'TIER' },
};
const ENDED = {
  ...SCOOTER,
  status: 'USED',
  usedMinutes: 12,
  totalCharge: { price: 3.88, currencyCode: 'EUR' },
};

describe('the end of a rental from its card', () => {
  it.each<[string, object | null, number, string]>([
    ['with what it has cost', ENDED, 200, 'erfolgreich abgeschlossen'],
    ['whose provider answers nothing', null, 200, 'erfolgreich abgeschlossen'],
    [
      'that was ended elsewhere',
      { errorMessageKey: 'IXSI_BOOKING_ALREADY_FINISHED' },
      409,
      'bereits beendet',
    ],
  ])('is told once, and the card shows it: one %s', (_, answer, status, words) => {
    const told: string[] = [];
    const open = ({ data }: { data: { text: string } }) => {
      told.push(data.text);
      return { afterClosed: () => of(true) };
    };
    const screen = {
      openAlertDialog: open,
      openConfirmDialog: open,
      openLoadingDialog: () => undefined,
      closeLoadingDialog: () => undefined,
    };
    const { backend } = useBackend(
      { provide: DialogService, useValue: screen },
      { provide: Dialogs, useValue: screen },
    );
    TestBed.inject(Sessions).update(JANA);
    const here = { lat: 51.6, lng: 10.9 };
    vi.spyOn(TestBed.inject(PositionService), 'getLastPosition').mockReturnValue(here);

    const { end } = scooterTexts(SCOOTER);
    const deed = TestBed.inject(RentalDeeds).end(bookedVehicle(SCOOTER), SCOOTER, end);
    TestBed.inject(BookingDeeds).do(SCOOTER, deed);
    TestBed.tick();
    const request = backend.expectOne(({ url }) => url.endsWith('freefloating/end'));
    expect(request.request.body).toEqual({
      booking: SCOOTER,
      userEndLocation: { lat: 51.6, lon: 10.9 },
    });
    request.flush(answer, { status, statusText: 'so' });
    TestBed.tick();
    for (const details of backend.match(({ url }) => url.endsWith('customer/5'))) {
      details.flush(ENDED);
    }
    TestBed.tick();
    expect(told.slice(1)).toEqual([expect.stringContaining(words)]);
    expect(TestBed.inject(BookingChanges).latest(SCOOTER)).toEqual(ENDED);
  });
});
