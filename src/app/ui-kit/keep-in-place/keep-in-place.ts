import { afterNextRender, effect, ElementRef, inject, Injector } from '@angular/core';

/**
 * What leaves the list above the screen must not move the rows on it under somebody's finger. Most
 * browsers see to that, those without `overflow-anchor` don't. For constructors.
 */
export function keepInPlace(rows: () => readonly unknown[], each = '.rows > *'): void {
  if (globalThis.CSS?.supports?.('overflow-anchor', 'auto')) return;
  const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const injector = inject(Injector);
  effect(() => {
    rows();
    // The page still shows the former rows.
    const scroller = scrollerOf(list);
    const row = scroller?.scrollTop ? rowInTheMiddle(list, each) : null;
    if (!scroller || !row) return;
    const { top } = row.getBoundingClientRect();
    const moveBack = () => {
      const moved = row.isConnected ? row.getBoundingClientRect().top - top : 0;
      if (moved) scroller.scrollTop += moved;
    };
    afterNextRender({ mixedReadWrite: moveBack }, { injector });
  });
}

function rowInTheMiddle(list: HTMLElement, each: string): Element | undefined {
  const rows = [...list.querySelectorAll(each)];
  return rows.find((row) => row.getBoundingClientRect().bottom > innerHeight / 2);
}

function scrollerOf(element: HTMLElement): Element | null {
  for (let one = element.parentElement; one && one !== document.body; one = one.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(one).overflowY)) return one;
  }
  return document.scrollingElement;
}
