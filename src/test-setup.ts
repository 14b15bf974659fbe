import { restoreConfig } from './app/core/config/testing';

/** The app's own services listen as long as it runs. */
let stops: (() => void)[] = [];
/** Of requests without an answer, polls and notices: they would go on in somebody else's test. */
let timers: number[] = [];

// Spec files share one process: nothing of one may leak into the next.
beforeEach(() => {
  for (const target of [document, window]) {
    const listen = target.addEventListener.bind(target);
    vi.spyOn(target, 'addEventListener').mockImplementation(
      (...listener: Parameters<Document['addEventListener']>) => {
        stops.push(() => target.removeEventListener(...listener));
        listen(...listener);
      },
    );
  }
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
  stops.forEach((stop) => stop());
  stops = [];
  vi.useRealTimers();
  timers.forEach((timer) => clearTimeout(timer));
  timers = [];
  vi.restoreAllMocks();
  restoreConfig();
});

// A part of the app that still loads when its file ends could never be loaded by the next one.
afterAll(() => vi.dynamicImportSettled());
