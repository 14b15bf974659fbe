import { afterNextRender, effect, ElementRef, EnvironmentInjector, inject } from '@angular/core';

/** All that lies beside an element and beside those around it, within its page or dialog. */
function behind(element: Element): Element[] {
  const parent = element.parentElement;
  if (!parent || element.matches('main, .cdk-dialog-container')) return [];
  return [...[...parent.children].filter((one) => one !== element), ...behind(parent)];
}

/** When `isOpen` ends, the focus goes back to where it was before. Call it where `inject` works. */
export function returnFocus(isOpen: () => boolean): void {
  const injector = inject(EnvironmentInjector);
  effect((onCleanup) => {
    if (!isOpen()) return;
    const opener = document.activeElement as HTMLElement | null;
    onCleanup(() => afterNextRender({ write: () => opener?.focus() }, { injector }));
  });
}

/**
 * For a component that covers its page while `isOpen`: no key and no screen reader reaches what lies
 * behind. Call it where `inject` works.
 */
export function coverPage(isOpen: () => boolean): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  returnFocus(isOpen);
  effect((onCleanup) => {
    if (!isOpen()) return;
    const covered = behind(host).filter((element) => !element.hasAttribute('inert'));
    for (const element of covered) element.setAttribute('inert', '');
    onCleanup(() => covered.forEach((element) => element.removeAttribute('inert')));
  });
}
