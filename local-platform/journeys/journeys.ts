import { setTimeout as wait } from 'node:timers/promises';

import type { Journey, JourneySegment } from '../../src/app/backend/journeys/journey';
import { invalid, notFound, type Call, type Route } from '../server/http.ts';
import { localText } from '../state/local-time.ts';
import { distance, type Point } from '../town/geometry.ts';
import { fromLngLat, morlen, type Station, type Stop } from '../town/index.ts';
import { listOf, numberOf } from '../world/area.ts';
import { fareOf } from '../world/fares.ts';
import { MOBILITY_TYPES, position } from '../world/spots.ts';
import { vehiclesOf } from '../world/station-vehicles.ts';
import { fastest, timeOf, walkingTime, type Leg, type Wish } from './connections.ts';
import { endOf, locationOf, ownWay, ride, startOf, type Place } from './legs.ts';

const MINUTE = 60_000;
const MOST = 5;
const BEFORE_ARRIVAL = 150 * MINUTE;
const WALK = 2_000; // metres that people are told to walk
const SHORTEST_WALK = 25;

function placeOf(request: Call, end: 'start' | 'end'): Place {
  const text = (key: string) => request.query.get(`${end}Location${key}`);
  const [lat, lon] = (text('Position') ?? '').split(',').map((part) => Number(part || NaN));
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) {
    throw invalid(`"${end}LocationPosition" must be latitude,longitude`);
  }
  const id = Number(text('Id')) || null;
  const location = { id, name: text('Name'), city: text('City'), lat, lon };
  return { at: fromLngLat(lon, lat), location };
}

function journey(from: Place, to: Place, segments: JourneySegment[], more: Journey): Journey {
  const departureTime = startOf(segments[0]);
  return {
    startPlace: from.location,
    targetPlace: to.location,
    departureTime,
    arrivalTime: endOf(segments.at(-1)!),
    departureLocalDateTime: localText(new Date(departureTime)),
    distanceInM: segments.reduce((sum, { lengthInM }) => sum + lengthInM!, 0),
    segments,
    modalTypes: [...new Set(segments.map(({ modalType }) => modalType!))],
    bookable: false,
    ...more,
  };
}

function byLines(from: Place, to: Place, legs: readonly Leg[]): Journey {
  const stopPlace = (stop: Stop): Place => ({ at: stop.at, location: locationOf(stop) });
  const segments: JourneySegment[] = [];
  const walk = (a: Place, b: Place, begins: number) => {
    if (distance(a.at, b.at) > SHORTEST_WALK) segments.push(ownWay(a, b, begins, 'INDIVIDUAL'));
  };
  let here = from;
  for (const leg of legs) {
    const { calls } = leg.trip;
    const stop = stopPlace(calls[leg.on].stop);
    // To the first stop just in time, between two of them at once.
    const last = segments.at(-1);
    walk(here, stop, last ? endOf(last) : timeOf(calls[leg.on]) - walkingTime(here.at, stop.at));
    segments.push(ride(leg));
    here = stopPlace(calls[leg.off].stop);
  }
  walk(here, to, endOf(segments.at(-1)!));
  const stops = legs.flatMap(({ trip, on, off }) => [trip.calls[on].stop, trip.calls[off].stop]);
  const { price, fareCode } = fareOf(stops);
  return journey(from, to, segments, {
    uuid: legs.map(({ trip, on, off }) => `${trip.id}.${on}.${off}`).join('+'),
    price: { price },
    ticketTypeId: fareCode,
    co2EmissionInGrams: Math.round(
      segments.reduce((sum, one) => sum + (one.tripId ? one.lengthInM! * 0.055 : 0), 0),
    ),
  });
}

function nearestStation(at: Point, fits: (station: Station) => boolean): Station | undefined {
  const far = ({ address }: Station) => distance(address.at, at);
  return morlen()
    .stations.filter((one) => one.kind === 'BIKE_SHARING_STATION' && far(one) < 900 && fits(one))
    .sort((a, b) => far(a) - far(b))[0];
}

/** From the next station with a bike to the last one with a free place. */
function byBike(from: Place, to: Place, begins: number): Journey | null {
  const now = new Date(begins);
  const free = (station: Station) => morlen().occupancy(station, now).free > 0;
  const start = nearestStation(from.at, (one) => vehiclesOf(one, now).length > 0);
  const end = nearestStation(to.at, free);
  if (!start || !end || start === end) return null;
  const stationPlace = ({ id, name, address }: Station): Place => {
    const { latitude: lat, longitude: lon } = position(address.at);
    return { at: address.at, location: { id: Number(id), name, city: address.city, lat, lon } };
  };
  const [a, b] = [stationPlace(start), stationPlace(end)];
  const there = ownWay(from, a, begins, 'INDIVIDUAL');
  const [{ id: vehicleId, name: vehicleName }] = vehiclesOf(start, now);
  const onBike = {
    ...ownWay(a, b, endOf(there), 'BIKE_SHARING'),
    provider: start.provider,
    sharingVehicle: {
      providerName: start.provider,
      vehicleType: 'BIKE_SHARING' as const,
      vehicleId,
      vehicleName,
    },
  };
  const segments = [there, onBike, ownWay(b, to, endOf(onBike), 'INDIVIDUAL')];
  return journey(from, to, segments, {
    uuid: `bike-${start.id}-${end.id}-${Math.floor(begins / (15 * MINUTE))}`,
    price: { price: Math.ceil(onBike.durationInS! / 900) },
    approximatePrice: true,
    co2EmissionInGrams: 0,
  });
}

const LINES: readonly string[] = ['PUBLIC_TRANSPORT', ...Object.values(MOBILITY_TYPES)];

function search(request: Call): { journeys: Journey[] } {
  const { query, state } = request;
  const [from, to] = [placeOf(request, 'start'), placeOf(request, 'end')];
  const [departure, arrival] = ['departure', 'arrival'].map((key) =>
    Date.parse(query.get(`${key}LocalDateTime`) ?? ''),
  );
  const until = Number.isNaN(departure) ? arrival : Infinity;
  if (Number.isNaN(until)) throw invalid('"departureLocalDateTime" or "arrivalLocalDateTime"?');
  const begins = Number.isFinite(until) ? until - BEFORE_ARRIVAL : departure;
  const types = listOf(request, 'modaltypes');

  const wish: Wish = {
    from: from.at,
    to: to.at,
    lines: ({ kind }) => types.includes('PUBLIC_TRANSPORT') || types.includes(MOBILITY_TYPES[kind]),
    changes: numberOf(request, 'maxNumChanges', 2),
  };
  const found: Journey[] = [];
  let time = begins;
  while (types.some((type) => LINES.includes(type)) && (until < Infinity || found.length < MOST)) {
    const legs = fastest(wish, time, state.now());
    if (!legs) break;
    const next = byLines(from, to, legs);
    if (next.arrivalTime! > until) break;
    // Who leaves later and is there as early has only walked less.
    if (found.length && found.at(-1)!.arrivalTime! >= next.arrivalTime!) found.pop();
    found.push(next);
    time = next.departureTime! + MINUTE;
  }
  const journeys = found.slice(-MOST);
  // Who goes by himself need not wait for the first tram.
  const start = until < Infinity ? (journeys[0]?.departureTime ?? until - 30 * MINUTE) : begins;
  const far = distance(from.at, to.at);
  if (types.includes('BIKE_SHARING') && far > 700) {
    const bike = byBike(from, to, start);
    if (bike) journeys.push(bike);
  }
  if (far < WALK && far > SHORTEST_WALK) {
    const uuid = `walk-${Math.floor(start / (15 * MINUTE))}`;
    const walk = ownWay(from, to, start, 'INDIVIDUAL');
    journeys.push(journey(from, to, [walk], { uuid, price: { price: 0 }, co2EmissionInGrams: 0 }));
  }
  return { journeys: journeys.sort((a, b) => a.departureTime! - b.departureTime!) };
}

/** One journey of a search, as it stands now. */
function update(request: Call): Journey {
  const found = search(request).journeys.find(({ uuid }) => uuid === request.query.get('uuid'));
  if (!found) throw notFound();
  return found;
}

/** One by one, with the time that a real search takes. */
async function* stream(request: Call) {
  for (const data of search(request).journeys) {
    await wait(150);
    yield { type: 'journey', data };
  }
  yield { type: 'close', data: null };
}

const JOURNEYS = '/corvane/rest/journeys';

export const journeyRoutes: readonly Route[] = [
  ['GET', JOURNEYS, search],
  ['GET', `${JOURNEYS}/update`, update],
  ['GET', `${JOURNEYS}/updateRequiresUser`, update],
  ['GET', `${JOURNEYS}/stream`, stream],
];
