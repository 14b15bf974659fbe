import { MonoTypeOperatorFunction, timeout, TimeoutError } from 'rxjs';

// 0: the browser, -1 and -4: the shell's native requests, 504: the service worker without network.
const NO_ANSWER = [0, -1, -4, 504];

/**
 * Whether a failed request got no answer at all. The platform may still have done what was asked,
 * so such a failure is never told as "not done".
 */
export function isNoAnswer(error: unknown): boolean {
  if (error instanceof TimeoutError) return true;
  const status = (error as { status?: unknown } | null)?.status;
  return typeof status === 'number' && NO_ANSWER.includes(status);
}

const PATIENCE = 30_000;

/** For a form that somebody has sent and waits for: at some time it has got no answer. */
export function answerInTime<T>(): MonoTypeOperatorFunction<T> {
  return timeout<T>({ first: PATIENCE });
}
