import { afterNextRender, DestroyRef, ElementRef, inject, Signal, signal } from '@angular/core';

/** The height in pixels of the component, or of a part of it; 0 until it is on the page. */
export function ownHeight(part?: Signal<ElementRef<HTMLElement>>): Signal<number> {
  const host = inject<ElementRef<HTMLElement>>(ElementRef);
  const height = signal(0);
  const element = () => (part?.() ?? host).nativeElement;
  const measure = () => height.set(element().clientHeight);
  const size = new ResizeObserver(measure);
  afterNextRender(() => {
    measure(); // before the first picture
    size.observe(element());
  });
  inject(DestroyRef).onDestroy(() => size.disconnect());
  return height.asReadonly();
}
