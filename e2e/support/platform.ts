import type { Page } from '@playwright/test';

import type { ReceivedRequest } from '../../local-platform/state/platform-state.ts';
import type { Trouble } from '../../local-platform/state/troubles.ts';

/** What a walk does to the platform behind its app; see local-platform/README.md. */
export class Platform {
  private readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  trouble(trouble: Trouble): Promise<void> {
    return this.call('POST', 'troubles', trouble);
  }

  endTroubles(): Promise<void> {
    return this.call('DELETE', 'troubles');
  }

  expireSessions(): Promise<void> {
    return this.call('POST', 'expire-sessions');
  }

  announceMaintenance(comment: string): Promise<void> {
    return this.call('PUT', 'maintenance', { comment });
  }

  /** What the app has asked for so far, oldest first. */
  async requests(method: string, path: string): Promise<ReceivedRequest[]> {
    const answer = await this.page.request.get('/platform/requests');
    const all = (await answer.json()) as ReceivedRequest[];
    return all.filter((request) => request.method === method && request.path.includes(path));
  }

  private async call(method: string, path: string, data?: object): Promise<void> {
    const answer = await this.page.request.fetch(`/platform/${path}`, { method, data });
    if (!answer.ok()) throw new Error(`${method} ${path}: ${answer.status()}`);
  }
}
