import { TestBed } from '@angular/core/testing';
import { NEVER, Observable, of, throwError } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import type { OnDemandProvider, OnDemandRide } from '../../backend/on-demand/on-demand';
import { OnDemandService } from '../../backend/on-demand/on-demand.service';
import { AccountScope } from '../../core/account/account-scope';
import { LoadState, shownValue } from '../../core/load/load-state';
import { NextRide } from './next-ride.service';

const MINUTE = 60_000;
const provider = (name: string): OnDemandProvider => ({
  id: name.length,
  name,
  parameters: [{ key: 'ON_DEMAND_HAS_LIVE_TRACKING', value: 'true' }],
});
const PROVIDERS = ['rufa', 'ioki'].map(provider);
const booking = (bookingNumber: string, status: string, time: string) =>
  ({
    bookingNumber,
    status,
    provider: PROVIDERS[0],
    beginLocalDateTime: `2026-12-23T${time}:00`,
  }) as Booking;

let lists: Record<string, Booking[] | null>;
let asked: string[];

beforeEach(() => {
  vi.useFakeTimers();
  vi.setSystemTime('2026-12-23T10:00:00');
  asked = [];
  const ask = <T>(what: string, answer: T | null): Observable<T> => {
    asked.push(what);
    return answer === null ? throwError(() => 'down') : of(answer);
  };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: OnDemandService,
        useValue: {
          getActiveBookings$: (name: string) => ask(`bookings ${name}`, lists[name]),
          getRide$: (_: string, id: string) => ask(`ride ${id}`, { externalBookingId: id }),
          getProviderDetails$: () => ask('details', { vehicleLocationThresholdInMin: 5 }),
          getVehicleLocation$: () => ask('vehicle', { lat: asked.length, lon: 10 }),
        },
      },
    ],
  });
  TestBed.inject(AccountScope).switchTo({ userId: 7, token: 'a' });
});

it('follows the ride that comes first, through lost answers and past its end, while somebody looks', () => {
  lists = {
    rufa: [booking('late', 'CONFIRMED', '18:00'), booking('over', 'USED', '09:00')],
    ioki: [booking('soon', 'CONFIRMED', '11:00')],
  };
  let load: LoadState<OnDemandRide | null> | undefined;
  const view = TestBed.inject(NextRide)
    .follow$(PROVIDERS)
    .subscribe((next) => (load = next));
  const next = () => {
    vi.advanceTimersByTime(MINUTE);
    return shownValue(load!)?.externalBookingId;
  };
  expect(next()).toBe('soon');
  lists['ioki'] = null;
  expect([next(), next(), next()]).toEqual(['soon', 'soon', 'soon']);
  lists = { rufa: [], ioki: [booking('soon', 'CANCELLED', '11:00')] };
  expect(next()).toBe('soon');

  const scope = TestBed.inject(AccountScope);
  lists = { rufa: [], ioki: null };
  const waiting = vi.spyOn(TestBed.inject(OnDemandService), 'getActiveBookings$');
  waiting.mockReturnValue(NEVER);
  scope.switchTo({ userId: 8, token: 'b' });
  expect(load).toEqual({ state: 'loading' });
  scope.switchTo(null);
  expect(load).toEqual({ state: 'answer', value: null });
  view.unsubscribe();
  expect(vi.getTimerCount()).toBe(0);
});

it('tells a list that nobody could read from an empty one', () => {
  lists = { rufa: null, ioki: null };
  const states: string[] = [];
  TestBed.inject(NextRide)
    .follow$(PROVIDERS)
    .subscribe(({ state }) => states.push(state));
  expect(states).toEqual(['loading', 'failed']);
});

it('looks for the bus from some minutes before it comes, and as often as its provider says', () => {
  const ride = (state: string, minutes: number) =>
    ({
      externalBookingId: 'a',
      provider: PROVIDERS[0],
      state,
      journeyDTO: { departureTime: Date.now() + minutes * MINUTE },
    }) as OnDemandRide;
  const seen: unknown[] = [];
  const vehicles = () => asked.filter((what) => what === 'vehicle').length;
  const follow = (one: OnDemandRide) =>
    TestBed.inject(NextRide)
      .vehicle$(one)
      .subscribe((at) => seen.push(at));

  follow(ride('USED', 0));
  follow({ ...ride('CONFIRMED', 1), provider: { ...PROVIDERS[0], parameters: [] } });
  expect([vehicles(), seen]).toEqual([0, [null, null]]);

  const view = follow(ride('CONFIRMED', 6));
  vi.advanceTimersByTime(MINUTE / 2);
  expect(vehicles()).toBe(0);
  vi.advanceTimersByTime(MINUTE);
  expect(vehicles()).toBeGreaterThan(2);
  expect(seen.length).toBe(vehicles() + 2);
  view.unsubscribe();
  expect(vi.getTimerCount()).toBe(0);
});
