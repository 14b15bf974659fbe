import { Provider } from '@angular/core';

import { AppVersionService, AppVersionServiceToken } from './app-version.service';
import { DeviceFileService, DeviceFileServiceToken } from './device-file.service';
import { FirebaseService, FirebaseServiceToken } from './firebase.service';

/** What only the phone build can do. In a browser nobody asks for these. */
export function provideDevice(): Provider[] {
  return CORDOVA
    ? [
        { provide: DeviceFileServiceToken, useClass: DeviceFileService },
        { provide: FirebaseServiceToken, useClass: FirebaseService },
        { provide: AppVersionServiceToken, useClass: AppVersionService },
      ]
    : [];
}
