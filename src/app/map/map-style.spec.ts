import { AppConfig } from '../core/config/app-config';
import { expectStyle, loadStyle } from './map-style';

const { CV_MAPBOX_STYLE_URL: OWN } = AppConfig;

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['the style that was asked for early', OWN, true, [OWN]],
  ['another one where the operator has set it', '/winter.json', true, [OWN, '/winter.json']],
  ['it once more where the first try had no network', OWN, false, [OWN, OWN]],
])('takes %s', async (_, url, hasNetwork, asked) => {
  const answers = [hasNetwork];
  const fetching = vi.fn((one: string) =>
    (answers.shift() ?? true)
      ? Promise.resolve(Response.json({ name: one }))
      : Promise.reject(new Error('no network')),
  );
  vi.stubGlobal('fetch', fetching);
  expectStyle();
  expect(await loadStyle(url)).toEqual({ name: url });
  expect(fetching.mock.calls.flat()).toEqual(asked);
});

it('is a failure when its line has stalled', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', () => new Promise(() => undefined));
  const told = expect(loadStyle('/winter.json')).rejects.toThrow();
  await vi.advanceTimersByTimeAsync(15_000);
  await told;
  vi.useRealTimers();
});
