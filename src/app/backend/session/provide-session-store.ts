import { Provider } from '@angular/core';

import { BrowserSessionStore } from './browser-session-store';
import { PhoneSessionStore } from './phone-session-store';
import { SessionStore } from './session-store';

export function provideSessionStore(): Provider {
  return { provide: SessionStore, useClass: CORDOVA ? PhoneSessionStore : BrowserSessionStore };
}
