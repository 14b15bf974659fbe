import { afterNextRender, DestroyRef, ElementRef, inject, Signal, signal } from '@angular/core';

/** Pixels that the component's element has, 0 until it is on the page. */
export function ownHeight(): Signal<number> {
  const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
  const height = signal(0);
  const measure = () => height.set(host.clientHeight);
  const size = new ResizeObserver(measure);
  afterNextRender(() => {
    measure(); // before the first picture
    size.observe(host);
  });
  inject(DestroyRef).onDestroy(() => size.disconnect());
  return height.asReadonly();
}
