import {
  catchError,
  map,
  MonoTypeOperatorFunction,
  Observable,
  of,
  OperatorFunction,
  scan,
  startWith,
  switchMap,
} from 'rxjs';

/**
 * What a view knows about something it asked for. Loading is not empty, and failed is not empty:
 * only an answer without rows says "nothing here". `last` is the former answer of the same thing,
 * worth showing meanwhile.
 */
export type LoadState<T> =
  | { readonly state: 'loading'; readonly last?: T }
  | { readonly state: 'answer'; readonly value: T }
  | { readonly state: 'failed'; readonly error: unknown; readonly last?: T };

/** What there is to show: the answer, or the last one while a new one loads or has failed. */
export function shownValue<T>(load: LoadState<T>): T | undefined {
  return load.state === 'answer' ? load.value : load.last;
}

/** One request with its three states. */
export function loadStates<T>(request$: Observable<T>): Observable<LoadState<T>> {
  return request$.pipe(
    map((value): LoadState<T> => ({ state: 'answer', value })),
    catchError((error: unknown) => of<LoadState<T>>({ state: 'failed', error })),
    startWith<LoadState<T>>({ state: 'loading' }),
  );
}

/**
 * For whatever follows a selection, a map window or a typed word: each input cancels the request
 * of the one before it, and closing the view drops the last. So no stale answer wins a race.
 */
export function newest<Input, T>(
  ask: (input: Input) => Observable<T>,
): OperatorFunction<Input, LoadState<T>> {
  return (input$) => input$.pipe(switchMap((input) => loadStates(ask(input))));
}

/**
 * For one thing that is asked for again and again: what is known of it stays meanwhile, which others call
 * stale-while-revalidate.
 */
export function keepLast<T>(): MonoTypeOperatorFunction<LoadState<T>> {
  return scan((known, load) =>
    load.state === 'answer' ? load : { ...load, last: shownValue(known) },
  );
}
