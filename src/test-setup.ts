import { restoreConfig } from './app/core/config/testing';

type Listener = Parameters<Document['addEventListener']>;
/** The app's own services listen as long as it runs. */
let listeners: Listener[] = [];
/** Of requests without an answer, polls and notices: they would go on in somebody else's test. */
let timers: number[] = [];

// Spec files share one process: nothing of one may leak into the next.
beforeEach(() => {
  const listen = document.addEventListener.bind(document);
  vi.spyOn(document, 'addEventListener').mockImplementation((...listener: Listener) => {
    listeners.push(listener);
    listen(...listener);
  });
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const start = window[name].bind(window);
    vi.spyOn(window, name).mockImplementation((...timer) => {
      const id = start(...timer);
      timers.push(id);
      return id;
    });
  }
  // Not before: what has ended may still have stored something.
  localStorage.clear();
  sessionStorage.clear();
  // The texts beside their keys are German.
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('de-DE');
});
afterEach(() => {
  listeners.forEach((listener) => document.removeEventListener(...listener));
  listeners = [];
  vi.useRealTimers();
  timers.forEach((timer) => clearTimeout(timer));
  timers = [];
  vi.restoreAllMocks();
  restoreConfig();
});

// A part of the app that still loads when its file ends could never be loaded by the next one.
afterAll(() => vi.dynamicImportSettled());
