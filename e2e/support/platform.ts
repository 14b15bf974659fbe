import type { Page, Route } from '@playwright/test';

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

  /** Lets the app wait for what fits `url` until the walk calls the answer: no machine is too slow for it. */
  async hold(url: string | RegExp): Promise<() => void> {
    let release = () => {};
    const released = new Promise<void>((resolve) => (release = resolve));
    await this.page.route(url, async (route) => {
      await released;
      await route.continue();
    });
    return release;
  }

  /** The platform does what it is asked for next at once, and the app hears of it when the walk calls. */
  async holdAnswer(url: string | RegExp): Promise<() => void> {
    let release = () => {};
    const released = new Promise<void>((resolve) => (release = resolve));
    const hold = async (route: Route) => {
      const response = await route.fetch();
      await released;
      await route.fulfill({ response });
    };
    await this.page.route(url, hold, { times: 1 });
    return release;
  }

  /**
   * The platform does what it is asked for next, and the app never hears of it. Unlike a connection
   * that is cut, after which browsers ask again by themselves.
   */
  async loseAnswer(url: string | RegExp): Promise<void> {
    const lose = async (route: Route) => {
      await route.fetch();
      await route.abort();
    };
    await this.page.route(url, lose, { times: 1 });
  }

  endTroubles(): Promise<void> {
    return this.call('DELETE', 'troubles');
  }

  /** All sessions, at once or so many milliseconds from now. */
  expireSessions(after = 0): Promise<void> {
    return this.call('POST', 'expire-sessions', { after });
  }

  /** All sessions, when the app asks for `url`: none of its late requests hears of it before. */
  async expireSessionsAt(url: string | RegExp): Promise<void> {
    const expire = async (route: Route) => {
      await this.expireSessions();
      await route.continue();
    };
    await this.page.route(url, expire, { times: 1 });
  }

  /** Closes the app first: while it runs, any late request of its start would notice the end. */
  async expireSessionsUnnoticed(): Promise<void> {
    await this.page.goto('about:blank');
    await this.expireSessions();
  }

  /** The platform's time, as in "2026-12-22T08:05:00+01:00"; the browser has its own. */
  setClock(time: string, running = true): Promise<void> {
    return this.call('PUT', 'clock', { time, running });
  }

  /** What the operator has set for the app, as in { TARIFFMODULE_CHANGE: 'false' }. */
  changeSettings(settings: Record<string, string>): Promise<void> {
    return this.call('PUT', 'settings', settings);
  }

  /** Jana has an on-demand bus that comes in so many minutes. */
  bookRide(minutes: number): Promise<void> {
    return this.call('POST', 'ride', { minutes });
  }

  /** The taxi ordered last doesn't come, or didn't find its customer. */
  changeTaxi(status: 'CANCELLED' | 'WRONG_TRIP'): Promise<void> {
    return this.call('POST', 'taxi', { status });
  }

  /** A ticket costs something else from now on. */
  changeTicketPrice(ticketName: string, priceAdult: number): Promise<void> {
    return this.call('POST', 'ticket-price', { ticketName, priceAdult });
  }

  /** The trip with this id runs so many minutes late. */
  delayTrip(tripId: string, delay: number): Promise<void> {
    return this.call('PUT', `trips/${tripId}`, { delay });
  }

  cancelTrip(tripId: string): Promise<void> {
    return this.call('PUT', `trips/${tripId}`, { cancelled: true });
  }

  announceMaintenance(comment: string): Promise<void> {
    return this.call('PUT', 'maintenance', { comment });
  }

  /** Somebody else takes the vehicle that the app has looked up last. */
  takeVehicle(): Promise<void> {
    return this.call('POST', 'rentals/take');
  }

  /** Somebody else books the first car that the app has found last at a station. */
  takeCar(): Promise<void> {
    return this.call('POST', 'cars/take');
  }

  /** Somebody closes the frame lock of the bike that is ridden. */
  closeLock(): Promise<void> {
    return this.call('POST', 'rentals/lock', { closed: true });
  }

  /** The ride ends, as if on another phone. */
  endRide(): Promise<void> {
    return this.call('POST', 'rentals/end');
  }

  /** What the app has asked for so far, oldest first. */
  async requests(method: string, path: string): Promise<ReceivedRequest[]> {
    const answer = await this.page.request.get('/platform/requests');
    const all = (await answer.json()) as ReceivedRequest[];
    return all.filter((request) => request.method === method && request.path.includes(path));
  }

  /** The link in the newest mail to this customer, as in "#/login?email_confirm_token=…". */
  async mailedLink(to: string): Promise<string> {
    const answer = await this.page.request.get('/platform/mails');
    const mails = (await answer.json()) as { to: string; link: string }[];
    const mail = mails.find((one) => one.to === to);
    if (!mail) throw new Error(`Nobody has written to ${to}`);
    return mail.link.slice(1);
  }

  private async call(method: string, path: string, data?: object): Promise<void> {
    const answer = await this.page.request.fetch(`/platform/${path}`, { method, data });
    if (!answer.ok()) throw new Error(`${method} ${path}: ${answer.status()}`);
  }
}
