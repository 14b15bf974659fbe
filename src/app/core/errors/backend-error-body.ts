/** What the platform answers when it refuses something. */
export interface BackendErrorBody {
  /** The text key of the reason; its title is the same key with "_TITLE". */
  readonly errorMessageKey?: string;
  /** Fill "{{0}}", "{{1}}", … of the text. */
  readonly params?: readonly string[] | null;
  readonly errorMessage?: string | null;
}

/** The refusal in a failed request; empty where something else came in its place. */
export function backendErrorBody(failure: unknown): BackendErrorBody {
  const body = (failure as { error?: unknown } | null | undefined)?.error;
  return typeof body === 'object' && body !== null ? body : {};
}
