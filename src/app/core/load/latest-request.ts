import { defer, Observable, Subject, takeUntil } from 'rxjs';

/**
 * For a client's search of which only the latest counts, whoever asked: sending the next one ends
 * the one before without an answer. Views follow their own input with `newest`.
 */
export class LatestRequest {
  private readonly next$ = new Subject<void>();

  send<T>(request$: Observable<T>): Observable<T> {
    return defer(() => {
      this.next$.next();
      return request$.pipe(takeUntil(this.next$));
    });
  }
}
