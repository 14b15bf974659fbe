import { markMatch } from './mark-match';
import { placeIcons } from './place-icons';
import { typeIcon } from '../../ui-kit/type-icon/type-icon';
import type { Place } from '../../backend/places/place';

it.each([
  ['Neue Mühle, Schulzentrum', 'MÜHL', 'Neue |Mühl|e, Schulzentrum'],
  ['Weiße Straße', 'strasse', 'Weiße |Straße|'],
  ['Weiße Straße', 'aße', 'Weiße Str|aße|'],
  ['Straße 5', 'e 5', 'Straß|e 5|'],
  ['Mühlenstraße', 'mühlenstr.', '|Mühlenstr|aße'],
  ['Mühlenstraße 5', 'Mühlenstr. 5', '|Mühlenstraße 5|'],
  ['Markt', 'bahnhof', 'Markt||'],
  ['Markt', '', 'Markt||'],
])('marks in "%s" what "%s" found', (name, term, marked) => {
  const { before, match, after } = markMatch(name, term);
  expect([before, match, after].join('|')).toBe(marked);
});

it('marks the same on a Turkish phone, which makes another letter of "I"', () => {
  const lower = vi.spyOn(String.prototype, 'toLocaleLowerCase').mockReturnValue('ı');
  expect(markMatch('Ilse-Noack-Straße', 'ilse').match).toBe('Ilse');
  lower.mockRestore();
});

it.each([
  ['RAIL_STATION', ['S_BAHN', 'BUS'], ['RAIL_STATION', 'BUS', 'S_BAHN']],
  ['BUS_STOP', ['STRASSENBAHN', 'BUS'], ['BUS', 'STRASSENBAHN']],
  ['BUS_STOP', ['STRASSENBAHN'], ['STRASSENBAHN']],
  ['BUS_STOP', null, ['BUS']],
  ['MOBILITAETSSTATION', [], []],
])('a %s with %j shows %j', (placeType, otherMobilityTypes, shown) => {
  const icons = placeIcons({ placeType, otherMobilityTypes } as Place);
  expect(icons).toEqual(shown.map(typeIcon));
});
