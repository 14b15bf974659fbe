import type { Place } from '../../backend/places/place';
import type { FreeFloatingVehicle } from '../../backend/vehicles/free-floating-vehicle';
import { Pictogram, pictograms } from './pictograms';
import { markerColor, signColor } from './type-colors';

export interface PlaceMarkerData {
  readonly place: Pick<Place, 'id' | 'provider' | 'otherMobilityTypes'> & {
    readonly placeType: string;
  };
}

export interface VehicleMarkerData {
  readonly freeFloatingVehicle: Pick<FreeFloatingVehicle, 'providerName'> & {
    readonly type: string;
  };
}

/** Width and height on the map, in pixels. */
export type Dimensions = readonly [width: number, height: number];

const SIGNS: Readonly<Record<string, Pictogram>> = {
  BUS: 'bus',
  BUS_STOP: 'bus',
  PUBLIC_TRANSPORT: 'bus',
  RAILWAY: 'train',
  RAIL_STATION: 'train',
  S_BAHN: 'sBahn',
  S_BAHNHOF: 'sBahn',
  U_BAHN: 'uBahn',
  U_BAHNHOF: 'uBahn',
  STRASSENBAHN: 'tram',
  STRASSENBAHNHALTESTELLE: 'tram',
  KABINENBAHN: 'cableCar',
  BIKE_SHARING: 'bike',
  BIKE_SHARING_STATION: 'bike',
  CAR_SHARING: 'car',
  CAR_SHARING_STATION: 'car',
  PARKPLATZ: 'parking',
  PARKHAUS: 'parking',
};

/** Places, vehicles and means of transport as drawings (SVG) for the map. */
export class MapMarkerIcons {
  static readonly _iconBigDimensions: Dimensions = [30, 30];
  static readonly _iconSmallDimensions: Dimensions = [10, 10];

  static getMarkerBig({ place }: PlaceMarkerData): string {
    return pin(SIGNS[place.placeType] ?? 'pin', place.id ? place.placeType : 'LOCATION');
  }

  static getMarkerBigForModalType(modalType: string): string {
    return pin(SIGNS[modalType] ?? 'pin', modalType);
  }

  static getMarkerBigForFreeFloatingVehicle({ freeFloatingVehicle }: VehicleMarkerData): string {
    return pin(SIGNS[freeFloatingVehicle.type] ?? 'scooter', freeFloatingVehicle.type);
  }

  static getFinishMarkerBig(onDemand = false): string {
    return pin('flag', onDemand ? 'finish-ON_DEMAND' : 'finish');
  }

  static getSmallCircleMarker({ place }: PlaceMarkerData): string {
    return circle(place.placeType);
  }

  static getSmallCircleMarkerForFreeFloatingVehicle({
    freeFloatingVehicle,
  }: VehicleMarkerData): string {
    return circle(freeFloatingVehicle.type);
  }

  static getMarkerBigDimensions(): Dimensions {
    return MapMarkerIcons._iconBigDimensions;
  }

  static getMarkerSmallDimensions(): Dimensions {
    return MapMarkerIcons._iconSmallDimensions;
  }
}

/** The head fills the box of 40; the tip hangs down from it, to the point on the map. */
function pin(sign: Pictogram, type: string): string {
  const color = markerColor(type);
  const shape = 'M20 50 5.4 31.6A18.7 18.7 0 1 1 34.6 31.6z';
  return svg(
    MapMarkerIcons._iconBigDimensions,
    '0 0 40 40',
    type,
    `<path fill="none" stroke="#14161b" stroke-opacity=".16" stroke-width="8" d="${shape}"/>` +
      `<path fill="none" stroke="#fff" stroke-width="5.3" d="${shape}"/>` +
      `<path class="marker-fill" fill="${color}" d="${shape}"/>` +
      `<g transform="translate(8 8)" color="${signColor(color)}">${pictograms[sign]}</g>`,
  );
}

function circle(type: string): string {
  return svg(
    MapMarkerIcons._iconSmallDimensions,
    '0 0 10 10',
    type,
    `<circle class="marker-fill" cx="5" cy="5" r="4" fill="${markerColor(type)}" stroke="#fff" stroke-width="1.5"/>`,
  );
}

function svg([width, height]: Dimensions, box: string, type: string, content: string): string {
  const classes = type.replace(/[^\w -]/g, '');
  return `<svg xmlns="http://www.w3.org/2000/svg" class="svg-marker ${classes}" width="${width}" height="${height}" viewBox="${box}" overflow="visible">${content}</svg>`;
}
