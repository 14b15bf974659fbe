import type { Ask, Fail, Ok } from './shell';

/** A stop as the check-in SDK reports it, and wants it back: whole, with whatever else it holds. */
export interface CiboStop {
  readonly globalId: string;
  readonly name: string;
  /** Metres from the device. */
  readonly distance?: number;
}

/** What the running trip was checked in for. */
export interface CiboCheckInData {
  readonly stop: CiboStop;
  readonly numAdults: number;
  readonly numChildren: number;
  readonly numBikes: number;
  readonly firstClass: boolean;
  readonly existingTicket?: { readonly ticketId: string } | null;
}

/** What an inspector wants to see of the running trip. */
export interface CiboCurrentTicket {
  readonly validFrom: string;
  /** A JPEG picture in base64. */
  readonly qrCode: string;
  readonly holder?: string | null;
  /** "m" or "f" */
  readonly gender?: string | null;
  /** "1990-05-01" */
  readonly dob?: string | null;
}

export interface CiboError {
  readonly code: number | string;
  readonly message: string;
}

type Failure = 'onCheckInFailed' | 'onCheckOutFailed' | 'onLoginFailed';

/** What the SDK tells by itself, whenever it likes. */
export type CiboDelegateEvent =
  | { readonly name: 'onInitController' }
  | {
      readonly name: 'onDidCheckIn';
      readonly forRequest: CiboCheckInData;
      readonly ticket: CiboCurrentTicket;
    }
  | { readonly name: Failure; readonly error?: CiboError | null }
  | { readonly name: 'onDidCheckOut'; readonly checkOutData: { readonly price: number } }
  | {
      readonly name: 'onDisplayNotification';
      readonly notification: { readonly code: number | string; readonly text: string };
    };

/**
 * Checks passengers in and out and finds the price of what lies between. It keeps the running trip
 * itself, also while the app is closed.
 */
export interface CheckInPlugin {
  initController(
    onEvent: Ok<CiboDelegateEvent>,
    onError: Fail,
    organisation: string,
    client: string,
    url: string,
    /** What its own notification says while the passenger is checked in. */
    notificationTitle: string,
    checkingInText: string,
    checkedInText: string,
  ): void;
  /** Tells the SDK whose trips it records. */
  setAccessToken(token: string, expiresIn: number): void;
  deleteAccessToken(): void;
  /** "ok" while a trip runs, else "fail". */
  isCheckedIn(ok: Ok<void>, fail: Ok<void>): void;
  /** Looks for a trip that was begun before, and tells whether there is one. */
  resumeCurrentTrip(tell: Ok<boolean>): void;
  getCurrentCheckInData(tell: Ok<CiboCheckInData | null>): void;
  getCurrentTicket(tell: Ok<CiboCurrentTicket | null>): void;
  getNearbyStops: Ask<readonly CiboStop[]>;
  /** An event tells how it went; so does one for the check-out. */
  checkIn(
    stop: CiboStop,
    numAdults: number,
    numChildren: number,
    numOthers: number,
    numBikes: number,
    firstClass: boolean,
  ): void;
  /** May come too late. */
  cancelCheckIn(tell: Ok<unknown>): void;
  checkOut(stop: CiboStop): void;
}
