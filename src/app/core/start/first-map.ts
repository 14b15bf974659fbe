import { Observable, of, ReplaySubject, take } from 'rxjs';

const LONGEST_WAIT = 10_000;
/** Nothing waits longer than this for the first text. */
const PATIENCE = 1_000;

const over$ = new ReplaySubject<void>(1);
let wait$: Observable<void> = of(undefined);

let endText = () => undefined as void;
let text = Promise.resolve();

/** Whether this start leads to the map, as nearly every one does. */
export const opensWithMap = () => ['', '#/', '#/home'].includes(location.hash);

/** Until the first map stands, phone and network are kept free for it. */
export function expectFirstMap(): void {
  wait$ = over$.pipe(take(1));
  text = new Promise((done) => (endText = done));
  setTimeout(firstMapStands, LONGEST_WAIT);
}

export function firstMapStands(): void {
  over$.next();
}

/** Emits when the first map stands and leaves time for other things; at once where none is expected. */
export const afterFirstMap$ = () => wait$;

/** A map keeps a slow phone busy: what can be read at once is drawn before it. */
export const textIsDrawn = () =>
  Promise.race([text, new Promise<void>((done) => setTimeout(done, PATIENCE))]);

/** To be called once the page holds what can be read, or when there is nothing. */
export function textStands(): void {
  requestAnimationFrame(() => setTimeout(endText));
}
