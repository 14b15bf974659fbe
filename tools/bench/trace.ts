import type { Browser, Page } from '@playwright/test';

export interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds, as is `dur`. */
  ts: number;
  dur?: number;
  /** Of `dur`, what the thread really worked: other programs don’t count. */
  tdur?: number;
  args: { data?: { url?: string } };
}

/** What the browser did while `action` ran. */
export async function trace(
  chrome: Browser,
  page: Page,
  action: () => Promise<unknown>,
): Promise<TraceEvent[]> {
  await chrome.startTracing(page, {
    categories: ['devtools.timeline', 'disabled-by-default-devtools.timeline', 'blink.user_timing'],
  });
  await action();
  const text = (await chrome.stopTracing()).toString();
  return (JSON.parse(text) as { traceEvents: TraceEvent[] }).traceEvents;
}

/** The page's main thread between two moments, in milliseconds. */
export function mainThread(events: TraceEvent[], begin: TraceEvent, end: TraceEvent) {
  const tasks = (name: string) =>
    events
      .filter(({ name: one, pid, tid }) => one === name && pid === end.pid && tid === end.tid)
      .filter(({ ts }) => ts >= begin.ts && ts <= end.ts)
      .map(({ dur = 0, tdur = dur }) => tdur / 1000);
  const work = tasks('RunTask');
  const frames = tasks('FireAnimationFrame');
  const sum = (times: number[]) => times.reduce((all, time) => all + time, 0);
  return {
    work: sum(work),
    longest: Math.max(0, ...work),
    frame: frames.length ? sum(frames) / frames.length : 0,
  };
}

export function median(values: number[]): number {
  return [...values].sort((a, b) => a - b)[values.length >> 1];
}
