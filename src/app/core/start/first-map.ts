import { Observable, of, ReplaySubject, take } from 'rxjs';

const LONGEST_WAIT = 10_000;
/** Longer than that the map waits for no text. */
const PATIENCE = 1_000;

const over$ = new ReplaySubject<void>(1);
let wait$: Observable<void> = of(undefined);

/** Whether this start leads to the map, as nearly every one does. */
export const opensWithMap = () => ['', '#/', '#/home'].includes(location.hash);

/** Phone and network are the map's own until it stands. */
export function expectFirstMap(): void {
  wait$ = over$.pipe(take(1));
  setTimeout(firstMapStands, LONGEST_WAIT);
}

export function firstMapStands(): void {
  over$.next();
}

/** Emits once: then there is time for what nobody looks at. At once where no map is expected. */
export const afterFirstMap$ = () => wait$;

let text: Promise<unknown> = Promise.resolve();

/** A map keeps a slow phone busy: what can be read at once is drawn before it. */
export function drawBeforeMap(hasCome: Promise<unknown>): void {
  const isDrawn = hasCome.then(
    () => new Promise((done) => requestAnimationFrame(() => setTimeout(done))),
  );
  text = Promise.race([isDrawn, new Promise((done) => setTimeout(done, PATIENCE))]);
}

export const textIsDrawn = () => text;
