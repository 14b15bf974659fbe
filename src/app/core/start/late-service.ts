import { afterNextRender, inject, Injector, Type } from '@angular/core';

import { LostPageService } from './lost-page.service';

/**
 * Leaves files to the first tap that needs them. Whoever taps without network hears why nothing happens, and
 * taps again.
 */
export function lateFiles<T>(load: () => Promise<T>): (use: (files: T) => void) => void {
  const lost = inject(LostPageService);
  return (use) => void lost.expect(load()).then(use, (error: unknown) => lost.tell(error));
}

/** The same for the files of a service. */
export function lateService<T>(load: () => Promise<Type<T>>): (use: (service: T) => void) => void {
  const injector = inject(Injector);
  const withType = lateFiles(load);
  return (use) => withType((type) => use(injector.get(type)));
}

/** For files that most want next: the tap then need not wait. */
export function fetchEarly(load: () => Promise<unknown>): void {
  afterNextRender(() => void load().catch(() => undefined));
}
