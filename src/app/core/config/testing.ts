import { AppConfig, BuildFlags } from './app-config';

const restores: (() => void)[] = [];

/** Other settings for one test; the build's own come back after it. */
export function useConfig(settings: Partial<typeof AppConfig & typeof BuildFlags>): void {
  for (const record of [AppConfig, BuildFlags] as unknown as Record<string, unknown>[]) {
    for (const [key, value] of Object.entries(settings).filter(([key]) => key in record)) {
      const former = record[key];
      restores.push(() => (record[key] = former));
      record[key] = value;
    }
  }
}

export function restoreConfig(): void {
  while (restores.length) restores.pop()!();
}
