/** What goes wrong on purpose, for requests whose path and query hold `path` and fit `pattern`. */
export interface Trouble {
  readonly path?: string;
  /** A regular expression. */
  readonly pattern?: string;
  readonly method?: string;
  /** Milliseconds until the answer. */
  readonly delay?: number;
  readonly status?: number;
  /** Answered in place of the real body, and nothing is done; a text is a page, as of a hotspot. */
  readonly body?: unknown;
  /** Members of the real answer that have another value, wherever in it they stand. */
  readonly change?: Readonly<Record<string, unknown>>;
  /** The customer's session counts as expired. */
  readonly expired?: boolean;
  /** The answer never comes. */
  readonly never?: boolean;
  /** The connection breaks: before the platform has done anything, or after it has. */
  readonly cut?: 'before' | 'after';
  /** How often it strikes; until it is taken away when absent. */
  readonly times?: number;
}

export class Troubles {
  private active: { trouble: Trouble; left: number }[] = [];

  get list(): readonly Trouble[] {
    return this.active.map(({ trouble, left }) => ({
      ...trouble,
      ...(Number.isFinite(left) && { times: left }),
    }));
  }

  add(trouble: Trouble): void {
    this.active.push({ trouble, left: trouble.times ?? Infinity });
  }

  clear(): void {
    this.active = [];
  }

  /** All troubles that strike this request, as one; the newest wins where two say the same thing. */
  strike(method: string, address: string): Trouble {
    const struck = this.active.filter(
      ({ trouble }) =>
        address.includes(trouble.path ?? '') &&
        (!trouble.pattern || new RegExp(trouble.pattern).test(address)) &&
        (!trouble.method || trouble.method === method),
    );
    struck.forEach((entry) => entry.left--);
    this.active = this.active.filter(({ left }) => left > 0);
    return Object.assign({}, ...struck.map(({ trouble }) => trouble)) as Trouble;
  }
}
