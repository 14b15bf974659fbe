import { isIntegrated } from '../../backend/providers/providers';
import { MapMarkerIcons, type PlaceMarkerData, type VehicleMarkerData } from './map-marker-icons';
import { badge, type Dimensions } from './marker-shapes';

/**
 * The map asks for its images by name, and the name says all:
 *
 *     small:place.BUS_STOP       seen from afar, its middle on the point
 *     big:vehicle.SCOOTER        its tip, the middle of its lower edge, on the point
 *     big:vehicle.SCOOTER|4      with a number at its corner (0 is none)
 *     selected:place.BUS_STOP    one and a half times as big
 *
 * So a layer can put it together: ['concat', 'big:', ['get', 'marker'], '|', ['get', 'point_count']].
 */
export type MarkerImageName = string;

/** What a feature carries for its marker: the name's part behind the colon. */
export function placeMarker({
  id,
  placeType,
  provider,
  otherMobilityTypes,
}: PlaceMarkerData['place']): string {
  // These have one marker, whatever else there is.
  const alone = placeType === 'ON_DEMAND_SPOT' || placeType === 'BIKE_BOX';
  const others = alone ? [] : (otherMobilityTypes ?? []);
  return marker(id ? 'place' : 'location', placeType, ownSign(provider), ...others);
}

export function vehicleMarker(vehicle: VehicleMarkerData['freeFloatingVehicle']): string {
  return marker('vehicle', vehicle.type, ownSign(vehicle.providerName));
}

export const modalTypeMarker = (modalType: string) => marker('modal', modalType);
export const finishMarker = (onDemand = false) => marker('finish', onDemand ? 'ON_DEMAND' : '');
export const onDemandStartMarker = 'on-demand-start';
export const onDemandVehicleMarker = (provider: string) => marker('on-demand', provider);

export interface MarkerImage {
  readonly svg: string;
  readonly width: number;
  readonly height: number;
}

/** What an image of this name shows: there is something for every name. */
export function markerImage(name: MarkerImageName): MarkerImage {
  const [, size, key, count] = /^(?:(small|big|selected):)?([^|]*)\|?(.*)$/s.exec(name)!;
  const [kind, type = '', provider = '', ...others] = key.split('.');
  const about = { kind, type, provider, others };
  if (size === 'small') return framed(smallDrawing(about), [2, 2, 2]);

  const drawing = bigDrawing(about);
  const [, dimensions] = drawing;
  const below = others.length > 1 ? 1 : TIP;
  const scale = size === 'selected' ? 1.5 : 1;
  const number = numberText(Number(count), type);
  if (!number) return framed(drawing, [3, 3, below], scale);
  const corner = badge(dimensions, number);
  return framed([drawing[0] + corner.drawing, dimensions], [corner.overhang, 9, below], scale);
}

/** On a sheet, side by side. */
const COLUMNS = 16;

/**
 * The images of these names for the map, sharp at the screen's density. They are drawn on one sheet:
 * for the browser each drawing is a document of its own, which costs more than what is in it.
 */
export async function drawMarkerImages(
  names: readonly MarkerImageName[],
  pixelRatio = Math.max(2, devicePixelRatio),
): Promise<ImageData[]> {
  const images = names.map(markerImage);
  // In whole pixels of the screen, so that no image begins between two of them.
  const field = Math.ceil(
    pixelRatio * Math.max(...images.map(({ width, height }) => Math.max(width, height))),
  );
  const columns = Math.min(COLUMNS, names.length);
  const sheet = new Image(columns * field, Math.ceil(names.length / columns) * field);
  const at = (index: number) => [(index % columns) * field, Math.floor(index / columns) * field];
  const drawings = images.map(({ svg }, index) => {
    const [x, y] = at(index).map((pixels) => pixels / pixelRatio);
    return svg.replace('<svg', `<svg x="${x}" y="${y}"`);
  });
  const size = `width="${sheet.width}" height="${sheet.height}" viewBox="0 0 ${sheet.width / pixelRatio} ${sheet.height / pixelRatio}"`;
  sheet.src = `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" ${size}>${drawings.join('')}</svg>`)}`;
  await sheet.decode();

  // Ten times as fast: the pixels need not come back from the graphics card.
  const canvas = new OffscreenCanvas(sheet.width, sheet.height);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.drawImage(sheet, 0, 0);
  return images.map(({ width, height }, index) => {
    const [x, y] = at(index);
    return context.getImageData(
      x,
      y,
      Math.round(width * pixelRatio),
      Math.round(height * pixelRatio),
    );
  });
}

interface Subject {
  readonly kind: string;
  readonly type: string;
  readonly provider: string;
  readonly others: readonly string[];
}
type Drawing = readonly [svg: string, dimensions: Dimensions];

/** How far a pin's tip hangs below its box. */
const TIP = 11;

function smallDrawing({ kind, type, provider, others }: Subject): Drawing {
  const dimensions = MapMarkerIcons.getMarkerSmallDimensions();
  if (kind === 'vehicle') {
    const data = { freeFloatingVehicle: { type, providerName: provider } };
    return [MapMarkerIcons.getSmallCircleMarkerForFreeFloatingVehicle(data), dimensions];
  }
  const data = { place: { placeType: type, otherMobilityTypes: others } };
  return others.length > 1
    ? [MapMarkerIcons.getBasketSmall(data), MapMarkerIcons.getBasketSmallDimension(data)]
    : [MapMarkerIcons.getSmallCircleMarker(data), dimensions];
}

function bigDrawing({ kind, type, provider, others }: Subject): Drawing {
  const id = kind === 'location' ? null : 1;
  const data = { place: { id, placeType: type, provider, otherMobilityTypes: others } };
  if (others.length > 1) {
    return [MapMarkerIcons.getBasketBig(data), MapMarkerIcons.getBasketBigDimension(data)];
  }
  return [
    pinOf(kind, type, provider) ?? MapMarkerIcons.getMarkerBig(data),
    MapMarkerIcons.getMarkerBigDimensions(),
  ];
}

function pinOf(kind: string, type: string, providerName: string): string | undefined {
  switch (kind) {
    case 'vehicle':
      return MapMarkerIcons.getMarkerBigForFreeFloatingVehicle({
        freeFloatingVehicle: { type, providerName },
      });
    case 'modal':
      return MapMarkerIcons.getMarkerBigForModalType(type);
    case 'finish':
      return MapMarkerIcons.getFinishMarkerBig(type === 'ON_DEMAND');
    case 'on-demand':
      return MapMarkerIcons.getOnDemandBigMarker(type);
    case 'on-demand-start':
      return MapMarkerIcons.getOnDemandBigMarkerStart();
    default:
      return undefined;
  }
}

/** Of a car park it is enough to know that there is plenty of room. */
function numberText(count: number, type: string): string {
  if (!(count > 0)) return '';
  const most = type === 'PARKHAUS' || type === 'PARKPLATZ' ? 99 : 999;
  return count > most ? `${most}+` : String(count);
}

/** The drawing with the space that it takes beside, above and below its box. */
function framed(
  [drawing, [width, height]]: Drawing,
  [side, above, below]: readonly [number, number, number],
  scale = 1,
): MarkerImage {
  const across = width + 2 * side;
  const down = height + above + below;
  const size = { width: across * scale, height: down * scale };
  return {
    ...size,
    svg: `<svg xmlns="http://www.w3.org/2000/svg" width="${size.width}" height="${size.height}" viewBox="${-side} ${-above} ${across} ${down}">${drawing}</svg>`,
  };
}

/** Only providers with a sign of their own make a marker differ. */
const ownSign = (provider?: string | null) =>
  provider && isIntegrated(provider) ? provider.toLowerCase() : '';

/** A marker's name. Other characters, which no known provider or type has, could break it. */
const marker = (...names: readonly string[]) =>
  names
    .map((name) => String(name).replace(/[^\w-]/g, ''))
    .join('.')
    .replace(/\.+$/, '');
