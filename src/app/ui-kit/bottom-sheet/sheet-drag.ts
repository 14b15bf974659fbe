/** What a finger and a wheel need to know of the sheet they move. */
export interface DraggedSheet {
  resizable(): boolean;
  isCurrentlyOnFullscreen(): boolean;
  maxHeight(): number | undefined;
  /** Where its upper edge lies now, from below. */
  shownHeight(): number;
  follow(height: number): void;
  letGo(): void;
  step(direction: 1 | -1): void;
  /** The element that scrolls in the sheet. */
  scroller(): HTMLElement;
}

/** A shorter move may still be a tap. */
const TAP_RADIUS = 8;
/** Wheel events that follow each other faster belong to one movement, momentum included. */
const ONE_WHEEL_MOVEMENT = 200;
/** How long a flick's speed carries on in the content. */
const FLICK_TIME = 250;

/**
 * Divides one movement between the sheet and the content that scrolls in it: up until the sheet is
 * fully open, then through the content; down to the content's top, then with the sheet.
 *
 * Listens by itself, since listeners of a template would have the screen checked at each move.
 */
export class SheetDrag {
  private turn: 'open' | 'sheet' | 'others' = 'others';
  private scroller!: HTMLElement;
  private dragStartHeight = 0;
  private dragStartPoint = { x: 0, y: 0 };
  private last = { y: 0, time: 0, speed: 0 };
  private lastContentWheel = -Infinity;

  constructor(private readonly sheet: DraggedSheet) {}

  listen(whole: HTMLElement): void {
    const options = { passive: false };
    whole.addEventListener('touchstart', (event) => this.touchStart(event), { passive: true });
    whole.addEventListener('touchmove', (event) => this.onDragEvent(event), options);
    whole.addEventListener('touchend', () => this.touchEnd());
    whole.addEventListener('touchcancel', () => this.touchEnd());
    whole.addEventListener('wheel', (event) => this.onWheelEvent(event), options);
  }

  private touchStart({ touches, timeStamp }: TouchEvent): void {
    // A second finger zooms.
    if (touches.length > 1) return this.touchEnd();
    this.turn = 'open';
    this.scroller = this.sheet.scroller();
    this.startAt(touches[0], timeStamp);
  }

  private onDragEvent(event: TouchEvent): void {
    const finger = event.touches[0];
    if (!this.sheet.resizable() || this.turn === 'others') return;
    if (this.turn === 'open') {
      const x = finger.clientX - this.dragStartPoint.x;
      const y = finger.clientY - this.dragStartPoint.y;
      if (Math.hypot(x, y) < TAP_RADIUS) return;
      if (Math.abs(x) > Math.abs(y)) {
        this.turn = 'others';
        return;
      }
      if (this.contentTakes(event, y < 0)) {
        // When its turn comes, the sheet goes on from where the finger is by then.
        this.startAt(finger, event.timeStamp);
        return;
      }
      this.turn = 'sheet';
      // The browser may still be scrolling the content by this finger: that ends here.
      this.scroller.style.overflow = 'hidden';
    }
    if (event.cancelable) event.preventDefault();
    this.moveTo(event, finger.clientY);
  }

  private moveTo({ target, timeStamp: time }: TouchEvent, y: number): void {
    const height = Math.round(this.dragStartHeight + this.dragStartPoint.y - y);
    this.sheet.follow(height);
    const max = this.sheet.maxHeight();
    if (this.scrolls(target) && max) this.scroller.scrollTop = Math.max(0, height - max);
    this.last = { y, time, speed: (this.last.y - y) / Math.max(1, time - this.last.time) };
  }

  private touchEnd(): void {
    const moved = this.turn === 'sheet';
    this.turn = 'others';
    if (!moved) return;
    this.scroller.style.overflow = '';
    this.sheet.letGo();
    if (this.scroller.scrollTop > 0 && !matchMedia('(prefers-reduced-motion: reduce)').matches) {
      this.scroller.scrollBy({ top: this.last.speed * FLICK_TIME, behavior: 'smooth' });
    }
  }

  private onWheelEvent(event: WheelEvent): void {
    const sideways = Math.abs(event.deltaX) > Math.abs(event.deltaY);
    if (!this.sheet.resizable() || event.ctrlKey || sideways) return;
    const up = event.deltaY >= 0;
    const goesOn = event.timeStamp - this.lastContentWheel < ONE_WHEEL_MOVEMENT;
    this.scroller = this.sheet.scroller();
    if (this.contentTakes(event, up) || (goesOn && this.scrolls(event.target))) {
      this.lastContentWheel = event.timeStamp;
      return;
    }
    event.preventDefault();
    this.sheet.step(up ? 1 : -1);
  }

  /** `up`: towards what stands further below. */
  private contentTakes({ target }: Event, up: boolean): boolean {
    if (!this.scrolls(target)) return false;
    if (up && this.sheet.isCurrentlyOnFullscreen()) return true;
    let part = target as Element | null;
    while (part && part !== this.scroller && !part.scrollTop) part = part.parentElement;
    return !!part?.scrollTop;
  }

  private scrolls(part: EventTarget | null): boolean {
    return this.scroller.contains(part as Node);
  }

  private startAt({ clientX: x, clientY: y }: Touch, time: number): void {
    this.dragStartHeight = this.sheet.shownHeight();
    this.dragStartPoint = { x, y };
    this.last = { y, time, speed: 0 };
  }
}
