import { type Place, withName } from './place';

const POINT = { placeType: 'ADDRESS', latitude: 51.6, longitude: 10.9 } as const;

it.each([
  [{ name: 'Markt', street: 'Marktstraße' }, 'Markt'],
  [{ name: null, street: 'Mühlenstraße', number: '5' }, 'Mühlenstraße 5'],
  [{ name: '', street: 'Mühlenstraße' }, 'Mühlenstraße'],
  [{ city: 'Morlen' }, '[51.6,10.9]'],
])('a place with %j is called "%s"', (fields, name) => {
  expect(withName({ ...POINT, ...fields } as Place).name).toBe(name);
});
