import type { Ask, Fail, Ok } from './shell';

/**
 * Records how the phone moves, and cuts it into legs. Each of its three components has to be initialised
 * at every start; what they have recorded, the tag and the switch outlive it.
 */
export interface SensingPlugin {
  readonly core: {
    readonly initialiseCore: Ask<unknown>;
    readonly isCoreInitialised: Ask<boolean>;
    /** First "OK", then each change. */
    readonly subscribeToLocationSensingStateChanges: Ask<SensingStateChange | 'OK'>;
    /** "GRANTED" or another word, like the three after it. */
    readonly getPermissionsStatus: Ask<string>;
    readonly requestPermissions: Ask<string>;
    readonly getNotificationsPermissionStatus: Ask<string>;
    readonly requestNotificationsPermission: Ask<string>;
    setupNotificationContent(
      title: string,
      previewText: string,
      text: string,
      iconName: string,
      ok: Ok<unknown>,
      fail: Fail,
    ): void;
    readonly updateNotificationContent: Ask<unknown>;
    setLocalTag(tag: string, ok: Ok<unknown>, fail: Fail): void;
    /** Deletes what was recorded under the local tag. */
    readonly requestRemoteDataDeletion: Ask<unknown>;
    readonly clearLocalCache: Ask<unknown>;
  };
  readonly crowdSensing: {
    readonly initialiseCrowdSensing: Ask<unknown>;
    readonly isCrowdSensingInitialised: Ask<boolean>;
    readonly isCrowdSensingEnabled: Ask<boolean>;
    setCrowdSensingEnabled(enable: boolean, ok: Ok<unknown>, fail: Fail): void;
  };
  readonly classifier: {
    readonly initialiseMotionClassifier: Ask<unknown>;
    readonly isMotionClassifierInitialised: Ask<boolean>;
    getClassificationEvents(from: number, to: number, ok: Ok<unknown>, fail: Fail): void;
    getClassifiedTriplegs(from: number, to: number, ok: Ok<readonly CaTripleg[]>, fail: Fail): void;
    readonly setupMotionClassifierEventListener: Ask<unknown>;
  };
}

/** Recording; outside the zone where data are collected; not recording. */
export type CaSensingState = 'active' | 'passive' | 'inactive';

export interface SensingStateChange {
  readonly module: string;
  readonly state: CaSensingState;
}

/** One classified leg of a trip. Any of it may be missing. */
export interface CaTripleg {
  /** Epoch milliseconds. */
  readonly creationTime?: number | null;
  /** Encoded, with five decimals. */
  readonly polyline?: string | null;
  readonly majorityMode?: string | null;
  readonly transportModes?: readonly string[] | null;
  /** One for each of `transportModes`. */
  readonly transportProbabilities?: readonly number[] | null;
}

/** The second tracker: it runs with a token of the platform. */
export interface MotionTagPlugin {
  init(options: { readonly useWifiOnlyDataTransfer: boolean }, done: Ok<boolean>, fail: Fail): void;
  start(token: string, done: Ok<void>, fail: Fail): void;
  stop(): void;
  isTrackingActive: Ask<boolean>;
}
