// The made-up town of Morlen: the same one at every start. What moves in it is a function of time.
import { createAddresses, createCity, type Address, type City } from './city.ts';
import { createTiles, type Tiles } from './tiles.ts';

export { CENTRE } from './position.ts';
export { createStyle } from './style.ts';

export interface Town extends City, Tiles {
  readonly addresses: readonly Address[];
}

export function createTown(): Town {
  const city = createCity();
  const addresses = createAddresses(city.roads);
  return { ...city, addresses, ...createTiles(city, addresses) };
}

let town: Town | null = null;

/** Made when first asked for, then kept. */
export const morlen = () => (town ??= createTown());
