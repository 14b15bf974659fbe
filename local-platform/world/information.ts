import type {
  AvailabilityRequest,
  AvailabilityRequests,
  BikeBoxTicket,
  PlaceInformation,
  PlaceInformations,
} from '../../src/app/backend/places/place-information';
import { invalid, notFound, type Call, type Route } from '../server/http.ts';
import { morlen, type Station } from '../town/index.ts';
import { departuresOf } from './departures.ts';
import { sourceSystemId, spots, type Spot } from './spots.ts';
import { hasVehicles, vehiclesAt } from './station-vehicles.ts';
import { wayTo } from './ways.ts';

/** Local date and time as the platform writes them, without a zone. */
function localText(time: Date): string {
  const shifted = new Date(time.getTime() - time.getTimezoneOffset() * 60_000);
  return shifted.toISOString().slice(0, 19);
}

const TICKETS: readonly [name: string, text: string, days: number, price: number][] = [
  ['Tagesbox', 'Dein Rad steht einen Tag lang trocken und sicher.', 1, 1.5],
  ['Wochenbox', 'Sieben Tage am Stück, für Pendler.', 7, 7],
  ['Monatsbox', 'Dreißig Tage, jederzeit zugänglich.', 30, 19.9],
];

function bikeBoxTickets(station: Station, from: Date): BikeBoxTicket[] {
  return TICKETS.map(([ticketName, ticketText, days, price], n) => ({
    ticketName,
    ticketText,
    price,
    startDateTime: localText(from),
    endDateTime: localText(new Date(from.getFullYear(), from.getMonth(), from.getDate() + days)),
    externalId: `${station.id}-${days}`,
    visibility: morlen().occupancy(station, from).free > n ? 'VISIBLE' : 'GREYED_OUT',
  }));
}

function stationInformation(station: Station, time: Date): PlaceInformation {
  const { kind, capacity } = station;
  const { taken, free } = morlen().occupancy(station, time);
  if (hasVehicles(station)) {
    return {
      sharingAvailability: {
        availableVehicles: taken,
        availableSpaces: free,
        vehicles: vehiclesAt(station, time),
      },
    };
  }
  if (kind === 'PARKHAUS' || kind === 'PARKPLATZ') {
    const part = (share: number) => Math.floor(share);
    const hasMore = kind === 'PARKHAUS' ? 1 : 0;
    return {
      parkingAvailability: {
        availableCapacity: free,
        parkingCapacity: capacity,
        availableChargingCapacity: part((hasMore * free) / 30),
        chargingCapacity: part((hasMore * capacity) / 30),
        availableBikeParkingCapacity: part((hasMore * free) / 10),
        bikeParkingCapacity: part((hasMore * capacity) / 10),
      },
    };
  }
  if (kind === 'BIKE_BOX') {
    return {
      bikeBoxAvailability: {
        availableSpaces: free,
        totalSpaces: capacity,
        availableTickets: bikeBoxTickets(station, time),
      },
    };
  }
  return {};
}

/** What is going on at a place at the asked time; only departures are always those from now on. */
function informationOf({ stop, station }: Spot, now: Date, asked?: string | null) {
  const time = asked ? new Date(asked) : now;
  if (Number.isNaN(time.getTime())) throw invalid(`"${asked}" is no time`);
  if (stop) return { departures: departuresOf(stop, now) };
  return station ? stationInformation(station, time) : {};
}

function information(call: Call, spot: Spot | undefined): PlaceInformation {
  if (!spot) throw notFound();
  return {
    ...informationOf(spot, call.state.now(), call.query.get('startLocalDateTime')),
    routeInformation: wayTo(call, spot.at),
  };
}

/** Many places at once. Those that are gone are left out. */
function informations({ body, state }: Call): PlaceInformations {
  const requests = (body as Partial<AvailabilityRequests> | null)?.availabilityRequestDTOS;
  if (!Array.isArray(requests) || !requests.every(Boolean)) {
    throw invalid('"availabilityRequestDTOS" must be a list of places');
  }
  const found = (requests as AvailabilityRequest[]).flatMap(({ placeId, startLocalDateTime }) => {
    const spot = spots().byId.get(Number(placeId));
    return spot ? [[placeId, informationOf(spot, state.now(), startLocalDateTime)] as const] : [];
  });
  return { placeInformations: Object.fromEntries(found) };
}

const AREA = '/corvane/rest/areainformation';

export const informationRoutes: readonly Route[] = [
  ['POST', AREA, informations],
  ['GET', `${AREA}/:id`, (call) => information(call, spots().byId.get(Number(call.params['id'])))],
  [
    'GET',
    `${AREA}/publicTransport/sourceSystem/:id`,
    (call) =>
      information(
        call,
        spots().places.find(({ stop }) => stop && sourceSystemId(stop) === call.params['id']),
      ),
  ],
];
