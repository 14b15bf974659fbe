import { restoreConfig } from './app/core/config/testing';

// Spec files share one process: nothing of one may leak into the next.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  localStorage.clear();
  sessionStorage.clear();
  restoreConfig();
});
