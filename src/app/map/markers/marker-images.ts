import { Dimensions, MapMarkerIcons, PlaceMarkerData, VehicleMarkerData } from './map-marker-icons';

/**
 * Images of the map are asked for by name, and the name says all:
 *
 *     small:place.BUS_STOP       seen from afar, its middle on the point
 *     big:vehicle.SCOOTER        a pin, the middle of its lower edge on the point
 *     big:vehicle.SCOOTER|4      with a number at its corner (0 is none)
 *     selected:place.BUS_STOP    the pin at one and a half times its size
 *
 * So a layer can put it together: ['concat', 'big:', ['get', 'marker'], '|', ['get', 'point_count']].
 */
export type MarkerImageName = string;

/** The part after the colon, for a feature's property. */
export function placeMarker(place: PlaceMarkerData['place']): string {
  return markerKey(place.id ? 'place' : 'location', place.placeType);
}

export function vehicleMarker(vehicle: VehicleMarkerData['freeFloatingVehicle']): string {
  return markerKey('vehicle', vehicle.type, vehicle.providerName);
}

export function modalTypeMarker(modalType: string): string {
  return markerKey('modal', modalType);
}

export function finishMarker(onDemand = false): string {
  return onDemand ? 'finish.ON_DEMAND' : 'finish';
}

export interface MarkerImage {
  readonly svg: string;
  readonly width: number;
  readonly height: number;
}

/** What an image of this name shows. There is one for every name. */
export function markerImage(name: MarkerImageName): MarkerImage {
  const [, size, key, count] = /^(?:(small|big|selected):)?([^|]*)\|?(.*)$/s.exec(name) ?? [];
  const [kind, type = '', provider = ''] = key.split('.');
  const small = size === 'small';
  if (small) {
    const drawing =
      kind === 'vehicle'
        ? MapMarkerIcons.getSmallCircleMarkerForFreeFloatingVehicle({
            freeFloatingVehicle: { type, providerName: provider },
          })
        : MapMarkerIcons.getSmallCircleMarker({ place: { placeType: type } });
    return framed(drawing, MapMarkerIcons.getMarkerSmallDimensions(), [1, 1, 1], 1);
  }
  return framed(
    bigDrawing(kind, type, provider) + badge(Number(count)),
    MapMarkerIcons.getMarkerBigDimensions(),
    Number(count) ? [24, 9, 11] : [2, 2, 11],
    size === 'selected' ? 1.5 : 1,
  );
}

/** Draws the image of this name, sharp at the screen's density. */
export async function drawMarkerImage(
  name: MarkerImageName,
  pixelRatio = Math.max(2, devicePixelRatio),
): Promise<{ data: ImageData; pixelRatio: number }> {
  const { svg, width, height } = markerImage(name);
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(
    Math.round(width * pixelRatio),
    Math.round(height * pixelRatio),
  );
  const context = canvas.getContext('2d')!;
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return { data: context.getImageData(0, 0, canvas.width, canvas.height), pixelRatio };
}

function bigDrawing(kind: string, type: string, providerName: string): string {
  switch (kind) {
    case 'vehicle':
      return MapMarkerIcons.getMarkerBigForFreeFloatingVehicle({
        freeFloatingVehicle: { type, providerName },
      });
    case 'modal':
      return MapMarkerIcons.getMarkerBigForModalType(type);
    case 'finish':
      return MapMarkerIcons.getFinishMarkerBig(type === 'ON_DEMAND');
    default:
      return MapMarkerIcons.getMarkerBig({
        place: { id: kind === 'location' ? null : 1, placeType: type },
      });
  }
}

function badge(count: number): string {
  if (!count) return '';
  const text = count > 99 ? '99+' : String(count);
  const width = 12 + 6 * text.length;
  return (
    `<rect x="20.5" y="-7.5" width="${width}" height="18" rx="9" fill="#fff" stroke="#14161b" stroke-width="1.5"/>` +
    `<text x="${20.5 + width / 2}" y="5.5" text-anchor="middle" font-family="system-ui,Roboto,sans-serif" font-size="11" font-weight="700" fill="#14161b">${text}</text>`
  );
}

/** The drawing with the space that it takes around its box: at the sides, above and below. */
function framed(
  drawing: string,
  [width, height]: Dimensions,
  [side, above, below]: readonly [number, number, number],
  scale: number,
): MarkerImage {
  const size = [width + 2 * side, height + above + below];
  const [scaledWidth, scaledHeight] = size.map((length) => length * scale);
  return {
    svg: `<svg xmlns="http://www.w3.org/2000/svg" width="${scaledWidth}" height="${scaledHeight}" viewBox="${-side} ${-above} ${size[0]} ${size[1]}">${drawing}</svg>`,
    width: scaledWidth,
    height: scaledHeight,
  };
}

/** Names from outside can't leave their place in the key; what is cut off was no known name. */
function markerKey(...names: readonly (string | null | undefined)[]): string {
  return names
    .map((name) => (name ?? '').replace(/[^\w-]/g, ''))
    .join('.')
    .replace(/\.+$/, '');
}
