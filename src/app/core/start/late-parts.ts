import { inject, signal } from '@angular/core';

import { LostPageService, RETRY_PAUSE } from './lost-page.service';

type Load = () => Promise<unknown>;

/** For the whole run: who comes back to a screen finds its parts at once. */
const arrived = new Set<Load>();

/**
 * For `@defer (when isThere('part'))`, which by itself tries only once: a lost file would leave its place empty
 * until the app is loaded anew. Here a part's file is fetched when the part is first wanted. If it gets lost
 * one hears of it, and it comes by itself as long as it is still wanted.
 */
export function lateParts<Part extends string>(
  files: Readonly<Record<Part, Load>>,
): (part: Part) => boolean {
  const lost = inject(LostPageService);
  const news = signal({});
  const awaited = new Set<Load>();

  async function fetch(load: Load): Promise<void> {
    awaited.add(load);
    try {
      await lost.expect(load());
      arrived.add(load);
    } catch (error) {
      lost.tell(error);
      await new Promise((resolve) => setTimeout(resolve, RETRY_PAUSE));
    }
    awaited.delete(load);
    news.set({});
  }

  return (part) => {
    news();
    const load = files[part];
    if (!arrived.has(load) && !awaited.has(load)) void fetch(load);
    return arrived.has(load);
  };
}
