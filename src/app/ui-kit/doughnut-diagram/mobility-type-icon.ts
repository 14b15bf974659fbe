import otherIcon from '@material-symbols/svg-400/outlined/more_horiz.svg';

import { paletteColor, TYPE_COLORS } from '../../core/formats/type-colors';
import { Pictogram, pictograms } from '../type-icon/pictograms';
import { signColor, typePictogram } from '../type-icon/type-signs';

/** Means of transport that have no sign on the map. */
const OTHERS: ReadonlyMap<string, Pictogram> = new Map([
  ['TANDRO', 'car'],
  ['VANTRO', 'van'],
  ['WALK', 'walker'],
]);

/** The sign of a means of transport without a ground, in the colour of the text around it. */
export function mobilityTypeIcon(type: string): string {
  const pictogram = typePictogram(type) ?? OTHERS.get(type);
  return pictogram
    ? `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${pictograms[pictogram]}</svg>`
    : otherIcon;
}

/** A style: the type's colour, and on it a text or sign that can be read. */
export const mobilityTypeGround = (type: string) => ({
  background: paletteColor(type),
  color: signColor(TYPE_COLORS[type] ?? TYPE_COLORS['UNKNOWN']),
});
