import { Observable } from 'rxjs';

/** Phone build only: a rented car's key box over Bluetooth. Bound by the sharing area. */
export abstract class CarKeyBoxServiceToken {
  /** `token` and `sessionKey` come with the booking; the box advertises `deviceName`. */
  abstract cloudboxxOpen(token: string, sessionKey: string, deviceName: string): Observable<void>;
  /** Refuses while the key is out, a door or window open or the lights on. */
  abstract cloudboxxClose(token: string, sessionKey: string, deviceName: string): Observable<void>;
}

/** What opening and closing fail with. */
export const CloudboxxError = {
  PERMISSION_DENIED: 0,
  KEYFOB_IS_OUT: 1,
  BLUETOOTH_INIT_FAILED: 2,
  DEVICE_NOT_SET: 3,
  DOORS_ARE_OPEN: 4,
  WINDOWS_ARE_OPEN: 5,
  LIGHTS_ARE_ON: 6,
} as const;
export type CloudboxxError = (typeof CloudboxxError)[keyof typeof CloudboxxError];
