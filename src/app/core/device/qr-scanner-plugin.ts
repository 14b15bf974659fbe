import { inject, InjectionToken } from '@angular/core';

import { Ask, Ok, SHELL } from './shell';

/** The shell's camera, which it draws behind the page. */
export interface QrScannerPlugin {
  readonly status: Ask<QrScannerStatus>;
  /** Asks the person for permission, which takes as long as he thinks about it. */
  readonly prepare: Ask<QrScannerStatus>;
  /** Answers once: with the text of the first code that it sees, or with what went wrong. */
  scan(ok: Ok<string>, fail: Ok<QrScannerError>): void;
  /** Draws the camera's picture behind the page. */
  show(): void;
  /** Ends the scan, whose answer then is "SCAN_CANCELED". */
  cancelScan(): void;
  /** Releases the camera and takes its picture away. */
  destroy(): void;
  readonly enableLight: Ask<QrScannerStatus>;
  readonly disableLight: Ask<QrScannerStatus>;
  /** The app's page in the phone's settings. */
  openSettings(): void;
}

export interface QrScannerStatus {
  readonly prepared: boolean;
  readonly authorized: boolean;
  /** Only the phone's settings can change it. */
  readonly denied: boolean;
  readonly scanning: boolean;
  readonly lightEnabled: boolean;
}

export interface QrScannerError {
  /** "SCAN_CANCELED", "CAMERA_ACCESS_DENIED" or another. */
  readonly name: string;
}

/** Undefined in a browser, and in a shell without a scanner. */
export const QR_SCANNER = new InjectionToken<QrScannerPlugin | undefined>('qr scanner', {
  factory: () => (CORDOVA ? inject(SHELL).qrScanner : undefined),
});
