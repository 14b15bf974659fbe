import { restoreConfig } from './app/core/config/testing';

// The texts beside their keys are German.
beforeEach(() => void vi.spyOn(navigator, 'language', 'get').mockReturnValue('de-DE'));

// Spec files share one process: nothing of one may leak into the next.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  localStorage.clear();
  sessionStorage.clear();
  restoreConfig();
});

// A part of the app that still loads when its file ends could never be loaded by the next one.
afterAll(() => vi.dynamicImportSettled());
