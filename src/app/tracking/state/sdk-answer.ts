import { firstValueFrom, timeout } from 'rxjs';

import { once } from '../../core/device/ask';
import type { Ask } from '../../core/device/shell';

/** An SDK that never answers must not keep anybody from switching it off. */
const LONGEST_ANSWER = 10_000;

/** What the SDK answers. Where there is none, each question fails. */
export function sdkAnswer<T>(ask: Ask<T>, longest = LONGEST_ANSWER): Promise<T> {
  return firstValueFrom(once(ask).pipe(timeout(longest)));
}

/** The same without a limit, for what depends on a person or on something that has yet to happen. */
export function patientAnswer<T>(ask: Ask<T>): Promise<T> {
  return firstValueFrom(once(ask));
}
