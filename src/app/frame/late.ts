import { effect, signal, Signal, Type, ViewContainerRef } from '@angular/core';

/**
 * Fills a place in the frame with something that isn't needed for the first picture, as soon as the
 * place is there. Tells whether its files could not be had.
 */
export function fillLate(
  place: Signal<ViewContainerRef | undefined>,
  load: () => Promise<Type<unknown>>,
): Signal<boolean> {
  const lost = signal(false);
  effect(() => {
    const slot = place();
    if (!slot || slot.length) return;
    load().then(
      (component) => {
        if (place() === slot && !slot.length) slot.createComponent(component);
        lost.set(false);
      },
      () => lost.set(true),
    );
  });
  return lost.asReadonly();
}
