import { isFrom, providerLogo, providerOf } from './providers';

it.each([
  ['voi', 'VOI', 'assets/logos/voi.svg'],
  ['lime-bike', 'LIME', 'assets/logos/lime.svg'],
  ['Tier-Bike', 'TIER-BIKE', 'assets/logos/tier-bike.svg'],
  ['taxi', 'TAXI', null], // its sign is that of all taxis
  ['constructor', undefined, null],
  [null, undefined, null],
])('knows %s as %s, with the picture %s', (name, key, logo) => {
  expect([providerOf(name)?.key, providerLogo(name)]).toEqual([key, logo]);
});

it('compares names however they are written', () => {
  expect(isFrom('Cloudboxx', 'brenko', 'CLOUDBOXX')).toBe(true);
  expect(isFrom('tier-bike', 'tier')).toBe(false);
  expect(isFrom(undefined, 'tier')).toBe(false);
});
