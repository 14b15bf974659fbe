/** A smaller difference is no other time, only a slow answer. */
const MINUTE = 60_000;

/**
 * Development builds only: the app lives in the time that the local platform was set to. Whoever works
 * at night sees the trams of noon leave in two minutes, not in ten hours.
 */
export async function followPlatformTime(): Promise<void> {
  const answer = await fetch('/platform/clock').catch(() => null);
  if (!answer?.ok) return;
  const { time } = (await answer.json()) as { time: string };
  const ahead = Date.parse(time) - Date.now();
  if (Math.abs(ahead) < MINUTE) return;
  const machine = Date;
  const now = () => machine.now() + ahead;
  globalThis.Date = new Proxy(machine, {
    get: (date, name) => (name === 'now' ? now : (Reflect.get(date, name) as unknown)),
    construct: (date, values, target) =>
      Reflect.construct(date, values.length ? values : [now()], target) as Date,
  });
}
