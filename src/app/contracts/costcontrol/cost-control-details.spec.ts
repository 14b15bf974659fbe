import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { of } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { CostControlService } from '../../backend/contracts/cost-control.service';
import { Sessions } from '../../backend/session/sessions';
import { JANA, useBackend } from '../../backend/testing';
import { NavService } from '../../core/nav/nav.service';
import CostControlDetailsComponent from './cost-control-details';

it('shows the bookings behind the costs twenty at a time', async () => {
  const bookingDetails = Array.from({ length: 41 }, (_, id): Booking => ({
    id,
    status: 'CANCELLED',
    mobilityType: 'TAXI',
  }));
  const getCostsForMobilityType = () => of({ mobilityType: 'TAXI', bookingDetails });
  useBackend(provideRouter([]), {
    provide: CostControlService,
    useValue: { getCostsForMobilityType },
  });
  TestBed.inject(Sessions).update(JANA);
  const fixture = TestBed.createComponent(CostControlDetailsComponent);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const cards = page.getElementsByTagName('app-booking-card');
  expect(cards).toHaveLength(20);

  const showMore = async () => {
    page.querySelector<HTMLButtonElement>('app-booking-card + button')!.click();
    await fixture.whenStable();
    return document.activeElement?.closest('app-booking-card')?.id;
  };
  expect(await showMore()).toBe('booking-20');
  expect(await showMore()).toBe('booking-40');
  expect(cards).toHaveLength(41);
  expect(page.textContent).not.toContain('Weitere Buchungen');

  TestBed.inject(NavService).page().navButtons[0].callback(); // refreshes the data
  await fixture.whenStable();
  expect(cards).toHaveLength(41);
});
