import { restoreConfig } from './app/core/config/testing';

// Spec files share one process: nothing of one may leak into the next.
beforeEach(() => {
  // Not before: what has ended may still have stored something.
  localStorage.clear();
  sessionStorage.clear();
  // The texts beside their keys are German.
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('de-DE');
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  restoreConfig();
});

// A part of the app that still loads when its file ends could never be loaded by the next one.
afterAll(() => vi.dynamicImportSettled());
