/** What becomes of a press on one of the columns. Heights are shares of the column. */
export interface Drawing {
  /** Whether there is something to draw. */
  begin(column: number, share: number): boolean;
  draw(share: number): void;
  end(): void;
  /** The finger wants to move the page. */
  leave(): void;
}

/** So near to an edge of what can be seen, the rest comes into view. */
const EDGE = 32;
const STEP = 6;

/**
 * Draws downwards in the columns (".timeline", in their order) with a finger or the mouse, and moves
 * `scroller` at its edges. Listens without Angular: a finger moves a hundred times a second. Returns
 * how it ends.
 */
export function drawWithFinger(
  host: HTMLElement,
  scroller: () => HTMLElement | undefined,
  drawing: Drawing,
): () => void {
  let stop: (() => void) | null = null;

  const press = (event: PointerEvent) => {
    const column = (event.target as Element).closest<HTMLElement>('.timeline');
    if (!column || event.button !== 0 || stop) return;
    const share = (y: number) => {
      const { top, height } = column.getBoundingClientRect();
      return Math.min(Math.max(0, (y - top) / height), 1);
    };
    const index = [...host.querySelectorAll('.timeline')].indexOf(column);
    if (!drawing.begin(index, share(event.clientY))) return;

    const ended = new AbortController();
    const { signal } = ended;
    let y = event.clientY;
    let frame = 0;
    const moveOn = () => {
      frame = 0;
      const area = scroller();
      if (!area) return;
      const { top, bottom } = area.getBoundingClientRect();
      const head = area.querySelector('.heads')?.clientHeight ?? 0;
      const step = y > bottom - EDGE ? STEP : y < top + head + EDGE ? -STEP : 0;
      const before = area.scrollTop;
      if (step) area.scrollTop += step;
      drawing.draw(share(y));
      if (area.scrollTop !== before) frame = requestAnimationFrame(moveOn);
    };
    stop = () => {
      ended.abort();
      cancelAnimationFrame(frame);
      stop = null;
    };
    const isIt = ({ pointerId }: PointerEvent) => pointerId === event.pointerId;
    document.addEventListener(
      'pointermove',
      (move) => {
        if (!isIt(move) || Math.abs(move.clientY - y) < 1) return;
        y = move.clientY;
        frame ||= requestAnimationFrame(moveOn);
      },
      { signal },
    );
    document.addEventListener(
      'pointerup',
      (up) => {
        if (!isIt(up)) return;
        if (up.clientY !== event.clientY) drawing.draw(share(up.clientY));
        stop?.();
        drawing.end();
      },
      { signal },
    );
    document.addEventListener(
      'pointercancel',
      (cancel) => {
        if (!isIt(cancel)) return;
        stop?.();
        drawing.leave();
      },
      { signal },
    );
  };
  host.addEventListener('pointerdown', press);
  return () => {
    host.removeEventListener('pointerdown', press);
    stop?.();
  };
}
