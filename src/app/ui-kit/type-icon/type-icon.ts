import { pictograms } from './pictograms';
import { signColor, typeColor, typePictogram } from './type-signs';

const icons = new Map<string, string | null>();

/**
 * A kind of place or means of transport as a small square, for the `src` of an image; null for one
 * that has no sign.
 */
export function typeIcon(type: string): string | null {
  let icon = icons.get(type);
  if (icon === undefined) icons.set(type, (icon = draw(type)));
  return icon;
}

function draw(type: string): string | null {
  const pictogram = typePictogram(type);
  if (!pictogram) return null;
  const color = typeColor(type);
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20" viewBox="0 0 30 30">` +
    `<rect width="30" height="30" rx="6" fill="${color}"/>` +
    `<g transform="translate(3 3)" color="${signColor(color)}">${pictograms[pictogram]}</g></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
