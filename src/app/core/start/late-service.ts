import { inject, Injector, Type } from '@angular/core';

import { LostPageService } from './lost-page.service';

/**
 * Leaves the files of a service to the first tap that needs it. Whoever taps without network hears why
 * nothing happens.
 */
export function lateService<T>(load: () => Promise<Type<T>>): (use: (service: T) => void) => void {
  const injector = inject(Injector);
  const lost = inject(LostPageService);
  return (use) =>
    void lost.expect(load()).then(
      (type) => use(injector.get(type)),
      (error: unknown) => lost.tell(error),
    );
}
