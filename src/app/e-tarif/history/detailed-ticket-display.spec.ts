import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { of } from 'rxjs';

import { Sessions } from '../../backend/session/sessions';
import { JANA, useBackend } from '../../backend/testing';
import { DetailedTicketDisplayComponent } from './detailed-ticket-display';

it.each([
  ['a free trip', { totalChargeWithCap: 0 }, '0,00 Euro'],
  ['a price of null', { totalChargeWithCap: null }, undefined],
  ['no price', {}, undefined],
])('shows the final price of a trip if there is one: %s', async (_, price, expected) => {
  const paramMap = of(convertToParamMap({ id: 'r1' }));
  const { backend } = useBackend({ provide: ActivatedRoute, useValue: { paramMap } });
  TestBed.inject(Sessions).update(JANA);
  const fixture = TestBed.createComponent(DetailedTicketDisplayComponent);
  fixture.detectChanges();
  const trip = { orderId: 'r1', originDateTime: '2026-12-22T10:00:00', ...price };
  backend.expectOne(({ url }) => url.includes('cibo/tickets')).flush({ dtos: [trip] });
  await fixture.whenStable();
  const total = (fixture.nativeElement as HTMLElement).querySelector('.total span + span');
  expect(total?.textContent).toBe(expected);
});
