import { catchError, EMPTY, Observable, of, switchMap, throwError } from 'rxjs';

import type { CardCheck } from '../../backend/bookings/booking-requests';
import { LoginLeft } from '../../core/http/http';
import type { Run } from '../../core/run/run';
import type { CardCheckResult, CardCheckService } from './card-check.service';

export interface CardQuestion {
  /** The page of the customer's bank. */
  readonly page: string;
  /** What is to be booked once the customer has agreed there. */
  readonly id?: number;
}

export interface AtTheBank<Answer> {
  /** Null: this answer is the last one. */
  question(answer: Answer): CardQuestion | null;
  /** Sends the order once more. */
  again(answer: Answer, card: CardCheck): Observable<Answer>;
  /** Where the app goes after the bank's page. */
  returnRoute?(answer: Answer): string | undefined;
  /** The customer hasn't agreed at his bank, and knows that nothing is booked. */
  onLeft?(answer: Answer, result: Exclude<CardCheckResult, 'passed'>): void;
}

/**
 * What is sent within a run, with the question that the customer's bank may have first. Ends without an
 * answer when he doesn't agree there.
 */
export function withCardCheck$<Answer>(
  cardCheck: CardCheckService,
  run: Pick<Run<unknown>, 'own'>,
  sent$: Observable<Answer>,
  bank: AtTheBank<Answer>,
): Observable<Answer> {
  return sent$.pipe(
    run.own((answer) => !!bank.question(answer)),
    switchMap((answer) => {
      const question = bank.question(answer);
      if (!question) return of(answer);
      return cardCheck.passCardCheck$(question.page, bank.returnRoute?.(answer)).pipe(
        run.own(),
        switchMap((result) => {
          if (result === 'passed') {
            const card = { bookingId: question.id, payment3dSecureState: 'SUCCESSFUL' } as const;
            const again$ = bank.again(answer, card).pipe(tellWhoLeaves(cardCheck));
            return withCardCheck$(cardCheck, run, again$, bank);
          }
          bank.onLeft?.(answer, result);
          return EMPTY;
        }),
      );
    }),
  );
}

/** Whoever has agreed at his bank believes that it was done, also when he then leaves the login. */
const tellWhoLeaves =
  (cardCheck: CardCheckService) =>
  <T>(request$: Observable<T>): Observable<T> =>
    request$.pipe(
      catchError((error: unknown) => {
        if (error instanceof LoginLeft) cardCheck.tellNotDone();
        return throwError(() => error);
      }),
    );
