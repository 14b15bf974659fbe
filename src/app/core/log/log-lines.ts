const MOST_LINES = 1_000;

/** A log list as the debug panel shows it, with one more line: newest first, never endless. */
export function withLine(
  lines: readonly string[],
  message: string,
  values: readonly unknown[],
): readonly string[] {
  const line = `${new Date().toLocaleTimeString()} _|_ ${message} ${values.join(',')}`;
  return [line, ...lines].slice(0, MOST_LINES);
}
