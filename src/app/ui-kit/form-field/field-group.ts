import { Directive, ElementRef, inject, output, signal } from '@angular/core';

/**
 * Fields that mean one thing together, like a day and its time. From the first key until the focus has
 * left them all, corrections by their owner don't show: nothing changes while somebody types. `left` is
 * the moment for what should be told only once.
 */
@Directive({
  selector: '[appFieldGroup]',
  host: { '(input)': 'isTyping.set(true)', '(focusout)': 'leave($event)' },
})
export class FieldGroup {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly isTyping = signal(false);
  readonly left = output<void>();

  protected leave({ relatedTarget }: FocusEvent): void {
    // While another window or the phone's own picker has the focus, it is still here for the page.
    const targets = [relatedTarget as Node | null, document.activeElement];
    if (!this.isTyping() || targets.some((target) => this.element.contains(target))) return;
    this.isTyping.set(false);
    this.left.emit();
  }
}
