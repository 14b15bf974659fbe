import { AppConfig } from '../../core/config/app-config';

/**
 * All that the app knows of a provider: a new one takes an entry here and its picture. What it says to
 * its customers are texts of the operator, and where its vehicles can be rented is in the tenant's
 * HAS_DEEP_INTEGRATION.
 */
export type Provider = Facts &
  (
    | { readonly offers: 'BIKE_SHARING'; readonly bikes: Bikes }
    | { readonly offers: Exclude<Offer, 'BIKE_SHARING'>; readonly bikes?: Bikes }
  );

type Offer =
  | 'BIKE_BOX'
  | 'BIKE_SHARING'
  | 'CAR_SHARING'
  | 'ON_DEMAND'
  | 'ROLLER_SHARING'
  | 'SCOOTER'
  | 'TAXI'
  | 'VANTRO';

/** How its bikes are ridden. */
export interface Bikes {
  /** Who closes the lock. A bike without one can't be paused; a rider may forget to close his. */
  readonly lock: 'NOBODY' | 'PLATFORM' | 'RIDER';
  /** A ride can be ended without a pause before it. */
  readonly endsWhileRunning: boolean;
}

interface Facts {
  /** Its name on the platform, in upper case; the keys of its texts end in it. */
  readonly key: string;
  /** In the customer's list of providers; without one it isn't there. */
  readonly name?: string;
  /** Its picture in assets/logos, if that isn't called like it; null: it has none. */
  readonly logo?: string | null;
  readonly marker?: ProviderMarker;
  /** The addresses of its pages, which the operator's texts may replace. */
  readonly help?: string;
  readonly terms?: string;
  /** Its vehicles are only for those whose driving licence was checked. */
  readonly needsLicence?: boolean;
  /** The platform books its vehicles itself; a closed lock is their pause. */
  readonly isBookedByPlatform?: boolean;
  /** What its vehicles tell of their charge means nothing to a customer. */
  readonly hidesCharge?: boolean;
  /** Each of its vehicles comes with a picture of its own. */
  readonly hasPictures?: boolean;
  /** No picture shows how its vehicles are unlocked. */
  readonly lacksUnlockPicture?: boolean;
}

/** How its vehicles and stations look on the map. */
export interface ProviderMarker {
  /** Its name in one or two lines, in place of the sign of what it offers. */
  readonly words?: readonly string[];
  /** The colour of its vehicles; without one they look like all of their kind. */
  readonly color?: string;
  /** Of the sign on that colour, where it isn't white. */
  readonly ink?: string;
  /** The colour is only a ring round a white face. */
  readonly isRing?: boolean;
  readonly isOnStations?: boolean;
}

/** Providers with a name stand in the order in which customers see them. */
export const PROVIDERS: readonly Provider[] = [
  {
    key: 'NEXTBIKE',
    name: 'nextbike',
    offers: 'BIKE_SHARING',
    bikes: { lock: 'RIDER', endsWhileRunning: false },
    hidesCharge: true,
    marker: { words: ['next', 'bike'], color: '#014a99', isRing: true, isOnStations: true },
    help: AppConfig.FAQS_NEXTBIKE,
    terms: AppConfig.TERMS_OF_USE_URL_NEXTBIKE,
  },
  {
    key: 'TIER',
    name: 'TIER',
    offers: 'SCOOTER',
    marker: { words: ['TIER'], color: '#0b7a72', ink: '#fffaf6' },
    help: AppConfig.FAQS_TIER,
    terms: AppConfig.TERMS_OF_USE_URL_TIER,
  },
  {
    key: 'TIER-BIKE',
    offers: 'BIKE_SHARING',
    bikes: { lock: 'PLATFORM', endsWhileRunning: true },
    marker: { color: '#0b7a72', ink: '#fffaf6' },
    help: AppConfig.FAQS_TIER,
  },
  {
    key: 'VOI',
    name: 'VOI',
    offers: 'SCOOTER',
    marker: { words: ['VOI'], color: '#e8505b' },
    help: AppConfig.FAQS_VOI,
    terms: AppConfig.TERMS_OF_USE_URL_VOI,
  },
  {
    key: 'MILES',
    name: 'MILES Mobility',
    offers: 'CAR_SHARING',
    marker: { words: ['MILES'], color: '#1d4fd8' },
    help: AppConfig.FAQS_MILES,
    terms: AppConfig.TERMS_OF_USE_URL_MILES,
    needsLicence: true,
    hasPictures: true,
    lacksUnlockPicture: true,
  },
  { key: 'TAXI', name: 'Taxi Kostel', offers: 'TAXI', logo: null },
  {
    key: 'MOPPA',
    name: 'moppa',
    offers: 'ROLLER_SHARING',
    marker: { color: '#6b3fa0' },
    help: AppConfig.FAQS_MOPPA,
    terms: AppConfig.TERMS_OF_USE_URL_MOPPA,
    needsLicence: true,
    lacksUnlockPicture: true,
  },
  {
    key: 'LIME',
    name: 'LIME',
    offers: 'SCOOTER',
    bikes: { lock: 'NOBODY', endsWhileRunning: true },
    marker: { words: ['LIME'], color: '#a8d400', ink: '#14161b' },
  },
  { key: 'BIKE_AND_RIDE', name: 'Kostel', offers: 'BIKE_BOX', logo: 'radbox' },
  { key: 'RADBOX', offers: 'BIKE_BOX' },
  {
    key: 'RADURA',
    offers: 'BIKE_SHARING',
    bikes: { lock: 'RIDER', endsWhileRunning: true },
    isBookedByPlatform: true,
    marker: { isOnStations: true },
  },
  { key: 'DALVO', offers: 'BIKE_SHARING', bikes: { lock: 'PLATFORM', endsWhileRunning: false } },
  { key: 'VANTRO', offers: 'VANTRO' },
  { key: 'IOKI', offers: 'ON_DEMAND', logo: null, marker: { words: ['ioki'] } },
  { key: 'RUFA', offers: 'ON_DEMAND', logo: null, marker: { words: ['rufa'] } },
];

/** The bikes of a provider without an entry. */
const OTHER_BIKES: Bikes = { lock: 'PLATFORM', endsWhileRunning: false };

const withKey = (key: string) => PROVIDERS.find((one) => one.key === key);

/** "LIME-BIKE" is what LIME calls its bikes; what has an entry of its own is a provider of its own. */
export function providerOf(name?: string | null): Provider | undefined {
  const key = name?.toUpperCase() ?? '';
  return withKey(key) ?? withKey(key.split('-')[0]);
}

export const bikesOf = (name?: string | null): Bikes => providerOf(name)?.bikes ?? OTHER_BIKES;

export const isBookedByPlatform = (name?: string | null): boolean =>
  !!providerOf(name)?.isBookedByPlatform;

/** A provider's picture; null where the sign of what it offers says more. */
export function providerLogo(name?: string | null): string | null {
  const provider = providerOf(name);
  if (!provider || provider.logo === null) return null;
  return `assets/logos/${provider.logo ?? provider.key.toLowerCase()}.svg`;
}

/** The platform and its messages write a provider's name now like this, now like that. */
export const isFrom = (name: string | null | undefined, ...providers: string[]): boolean =>
  providers.some((provider) => provider.toLowerCase() === name?.toLowerCase());

/** Whether a provider's vehicles are rented in the tenant's app: only then its own signs are shown. */
export const isIntegrated = (name: string): boolean =>
  AppConfig.HAS_DEEP_INTEGRATION.includes(name.toUpperCase());
