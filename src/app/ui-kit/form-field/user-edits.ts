import { DestroyRef, inject } from '@angular/core';

/**
 * When a field tells what its user has typed: after a pause, and at once when the field is left.
 * Created where `inject` works.
 */
export class UserEdits {
  private timer?: ReturnType<typeof setTimeout>;
  untold = false;

  constructor(private readonly tell: () => void) {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  /** An edit that makes sense only when the field is left. */
  begun(): void {
    clearTimeout(this.timer);
    this.untold = true;
  }

  /** Without a pause each edit is told at once. */
  edited(pause = 0): void {
    this.begun();
    if (pause) this.timer = setTimeout(() => this.finish(), pause);
    else this.finish();
  }

  finish(): void {
    clearTimeout(this.timer);
    if (!this.untold) return;
    this.untold = false;
    this.tell();
  }
}
