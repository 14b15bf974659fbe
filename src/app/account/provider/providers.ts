import { AppConfig } from '../../core/config/app-config';
import { typeIcon } from '../../ui-kit/type-icon/type-icon';

export interface Provider {
  /** As it stands in the address. */
  readonly id: string;
  readonly name: string;
  readonly mobilityType: string;
  readonly mobilityTypeName: string;
  /** The file with its sign, where that has another name. */
  readonly logo?: string;
  /** Only for those whose driving licence was checked. */
  readonly needsLicence?: boolean;
}

/** Whose vehicles a customer can use through the platform. */
export const PROVIDERS: readonly Provider[] = [
  {
    id: 'nextbike',
    name: 'nextbike',
    mobilityType: 'BIKE_SHARING',
    mobilityTypeName: 'Bike-Sharing',
  },
  {
    id: 'tier',
    name: 'TIER',
    mobilityType: 'E_SCOOTER_SHARING',
    mobilityTypeName: 'E-Scooter-Sharing',
  },
  {
    id: 'voi',
    name: 'VOI',
    mobilityType: 'E_SCOOTER_SHARING',
    mobilityTypeName: 'E-Scooter-Sharing',
  },
  {
    id: 'miles',
    name: 'MILES Mobility',
    mobilityType: 'CAR_SHARING',
    mobilityTypeName: 'Car-Sharing',
    needsLicence: true,
  },
  {
    id: 'taxi',
    name: 'Taxi Kostel',
    mobilityType: 'TAXI',
    mobilityTypeName: 'Taxi',
  },
  {
    id: 'moppa',
    name: 'moppa',
    mobilityType: 'ROLLER_SHARING',
    mobilityTypeName: 'E-Roller-Sharing',
    needsLicence: true,
  },
  {
    id: 'lime',
    name: 'LIME',
    mobilityType: 'E_SCOOTER_SHARING',
    mobilityTypeName: 'E-Scooter-Sharing',
  },
  {
    id: 'bike_and_ride',
    logo: 'radbox',
    name: 'Kostel',
    mobilityType: 'BIKE_BOX',
    mobilityTypeName: 'Bike+Ride',
  },
];

/** Its own, or that of taxis. */
export function logoOf({ id, logo = id }: Provider): string {
  return (id === 'taxi' && typeIcon('TAXI')) || `assets/logos/${logo}.svg`;
}

/** Of the build; the operator's texts may name another one. */
export function defaultPage(page: 'FAQS' | 'TERMS_OF_USE_URL', id: string): string {
  const pages = AppConfig as unknown as Readonly<Record<string, string | undefined>>;
  return pages[`${page}_${id.toUpperCase()}`] ?? '';
}
