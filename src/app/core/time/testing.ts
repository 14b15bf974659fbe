import { followTownClock } from './town-clock';

const DeviceDate = Date;
const { parse } = Date;
const methods = Object.getOwnPropertyDescriptors(Date.prototype);

/**
 * Takes the device to another time zone until the end of the test. If a test needs `vi.useFakeTimers`, call
 * that first.
 */
export function travelTo(zone: string): void {
  onTestFinished(() => {
    vi.unstubAllEnvs();
    globalThis.Date = DeviceDate;
    DeviceDate.parse = parse;
    Object.defineProperties(DeviceDate.prototype, methods);
  });
  vi.stubEnv('TZ', zone);
  followTownClock();
}
