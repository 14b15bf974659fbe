import type { Call } from '../server/http.ts';

/** A person needs longer to read that something went wrong, and to try again. */
const AT_ONCE = 3_000;

/**
 * When a kept-open connection breaks under a request, the browser sends the request again by itself,
 * whatever it buys. The platform has done it by then: the same request, to the letter and at once, is
 * only told how the first one ended.
 */
export class LostAnswers {
  private lost = new Map<string, { answer: unknown; since: number }>();

  keep(call: Call, answer: unknown): void {
    if (call.method !== 'GET') this.lost.set(nameOf(call), { answer, since: Date.now() });
  }

  /** The answer that was lost when this request came first; null where none was. */
  find(call: Call): { readonly answer: unknown } | null {
    const name = nameOf(call);
    const found = this.lost.get(name);
    this.lost.delete(name);
    return found && Date.now() - found.since < AT_ONCE ? found : null;
  }
}

const nameOf = ({ method, path, query, headers, body }: Call) =>
  JSON.stringify([method, path, String(query), headers['x-cv-auth-header'], body]);
