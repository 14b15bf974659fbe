import { TestBed } from '@angular/core/testing';

import { LocalStorageService } from '../../core/storage/local-storage.service';
import { JANA, useBackend } from '../testing';
import type { AppSession } from './app-session';
import { AuthService } from './auth.service';
import { SessionSync } from './session-sync';

const TARIK: AppSession = { ...JANA, userId: 9, token: 'tarik' };

it.each<[string, AppSession | null]>([
  ['a logout', null],
  ['a login of somebody else', TARIK],
  ['a visit to another website', JANA],
])('a page that "back" restores from memory has the current customer after %s', (_, current) => {
  useBackend();
  const storage = TestBed.inject(LocalStorageService);
  const store = (session: AppSession | null) => {
    storage.setItem('CV_APP_SESSIONS', JSON.stringify(session ? [session] : []));
    storage.setItem('CV_CURRENT_APP_SESSION', JSON.stringify(session));
  };
  store(JANA);
  const auth = TestBed.inject(AuthService);
  TestBed.inject(SessionSync);
  store(current); // a page in memory gets no event
  window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
  expect(auth.getCurrentAppSession()).toEqual(current);
});
