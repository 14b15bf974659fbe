import { Observable } from 'rxjs';

export interface HttpCall {
  readonly method: string;
  readonly url: string;
  /** A record goes as JSON, a text as it is. */
  readonly body?: unknown;
  readonly headers?: Readonly<Record<string, string>>;
  /** What the answer's body is read as; JSON unless said otherwise. */
  readonly responseType?: 'json' | 'text' | 'blob';
  /** The request holds what only this host may see: no redirect takes it to another one. */
  readonly staysAtHost?: boolean;
}

/** What a refused or lost request ends with. Own fields, so that a report as JSON has them all. */
export class HttpFailure extends Error {
  override readonly name = 'HttpErrorResponse';
  override readonly message: string;
  readonly ok = false;
  /** 0 when there was no answer at all. */
  readonly status: number;
  readonly statusText: string;
  readonly url: string;
  /** The body of the answer, read as JSON where it is. */
  readonly error: unknown;

  constructor(status: number, url: string, error: unknown = null, statusText = '') {
    super();
    this.message = `${url}: ${status} ${statusText}`;
    this.status = status;
    this.statusText = statusText;
    this.url = url;
    this.error = error;
  }
}

/** Refused for want of a session, and the customer didn't want to sign in: he knows that nothing was done. */
export class LoginLeft extends HttpFailure {}

/**
 * Sends requests. The app has this in place of Angular's `HttpClient`, which alone would be a
 * twentieth of the first load. For the platform's own addresses ask `Api`.
 */
export abstract class Http {
  abstract send<T>(call: HttpCall): Observable<T>;
}
