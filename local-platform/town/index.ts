// The made-up town of Morlen: the same one at every start. What moves in it is a function of time.
import { createAddresses, createCity, type Address, type City } from './city.ts';
import { createNetwork, type Network } from './network.ts';
import { createFleet, createStations, type Station, type Vehicle } from './sharing.ts';
import { createTiles, type Tiles } from './tiles.ts';

export { CENTRE, fromLngLat, toLngLat } from './position.ts';
export { createStyle } from './style.ts';
export { courseOf, departures } from './timetable.ts';
export { free } from './sharing.ts';

export interface Town extends City, Network, Tiles {
  readonly addresses: readonly Address[];
  readonly stations: readonly Station[];
  readonly freeFloating: (now: Date) => readonly Vehicle[];
}

export function createTown(): Town {
  const city = createCity();
  const addresses = createAddresses(city);
  const network = createNetwork(city);
  return {
    ...city,
    ...network,
    ...createTiles(city, addresses),
    addresses,
    stations: createStations(city, network, addresses),
    freeFloating: createFleet(addresses),
  };
}

let town: Town | null = null;

/** Made when first asked for, then kept. */
export const morlen = () => (town ??= createTown());
