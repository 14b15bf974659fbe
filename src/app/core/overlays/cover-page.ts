import { effect, ElementRef, inject } from '@angular/core';

/** All that lies beside an element and beside those around it, within its page or dialog. */
function behind(element: Element): Element[] {
  const parent = element.parentElement;
  if (!parent || element.matches('main, .cdk-dialog-container')) return [];
  return [...[...parent.children].filter((one) => one !== element), ...behind(parent)];
}

/**
 * For a component that covers its page while `isOpen`: no key and no screen reader reaches what lies
 * behind, and at the end the focus is where it was before. Call it where `inject` works.
 */
export function coverPage(isOpen: () => boolean): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  effect((onCleanup) => {
    if (!isOpen()) return;
    const opener = document.activeElement as HTMLElement | null;
    const covered = behind(host).filter((element) => !element.hasAttribute('inert'));
    for (const element of covered) element.setAttribute('inert', '');
    onCleanup(() => {
      for (const element of covered) element.removeAttribute('inert');
      opener?.focus();
    });
  });
}
