import { inject, Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, map, startWith } from 'rxjs';

/** The first piece of the address, as in "account" for /account/payment?x=1. */
export function currentArea(): Signal<string> {
  const router = inject(Router);
  return toSignal(
    router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      startWith(null),
      map(() => /^\/([^/?;#]*)/.exec(router.url)?.[1] ?? ''),
    ),
    { requireSync: true },
  );
}
