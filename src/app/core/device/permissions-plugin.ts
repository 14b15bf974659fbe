import type { Ask, Fail, LocationAuthorization, Ok } from './shell';

export type AndroidPermission =
  'ACCESS_FINE_LOCATION' | 'ACCESS_COARSE_LOCATION' | 'BLUETOOTH_SCAN';

export type PermissionStatuses = Readonly<
  Partial<Record<AndroidPermission, LocationAuthorization>>
>;

export interface OSVersionDetails {
  /** "14" */
  readonly version: string;
  /** Android's own number for a version: 34 for "14". */
  readonly apiLevel: number;
  readonly apiName: string;
}

/** What the phone lets the app do, beyond knowing where it is. */
export interface PermissionsPlugin {
  readonly osVersion: Ask<OSVersionDetails>;
  /** Android only, as are requests. */
  statuses(names: readonly AndroidPermission[], ok: Ok<PermissionStatuses>, fail: Fail): void;
  /** Asks the person, unless that is settled. */
  request(names: readonly AndroidPermission[], ok: Ok<PermissionStatuses>, fail: Fail): void;
  /** The phone's own page about this app. */
  openAppSettings(): void;
}
