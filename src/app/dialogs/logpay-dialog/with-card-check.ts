import {
  catchError,
  EMPTY,
  MonoTypeOperatorFunction,
  Observable,
  of,
  switchMap,
  throwError,
} from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import type { CardCheck } from '../../backend/bookings/booking-requests';
import { AppConfig } from '../../core/config/app-config';
import { LoginLeft } from '../../core/http/http';
import { NotSent, Run } from '../../core/run/run';
import type { CardCheckService } from './card-check.service';

/** Whoever has agreed at his bank believes that it was done, also when he then leaves the login. */
export const toldAfterBank = <T>(): MonoTypeOperatorFunction<T> =>
  catchError((error: unknown) =>
    throwError(() => (error instanceof LoginLeft ? new NotSent(error) : error)),
  );

/**
 * Does something with a booking within a run. When the card has to be checked first, the same request
 * goes out again for the same booking; it ends without an answer when the check was not passed.
 * `returnRoute`: where the app goes after the bank's page.
 */
export function withCardCheck$<Answer extends Partial<Booking>>(
  cardCheck: CardCheckService,
  run: Pick<Run<unknown>, 'own'>,
  returnRoute: string,
  send: (card: CardCheck) => Observable<Answer | null>,
): Observable<Answer | null> {
  const send$ = (card: CardCheck): Observable<Answer | null> =>
    send(card).pipe(
      run.own((answer) => !!answer?.authorizationPageUrl),
      switchMap((answer) => {
        const page = answer?.authorizationPageUrl;
        if (!AppConfig.LOGPAY_3D_SECURE_ENABLED || !page) return of(answer);
        return cardCheck.passCardCheck$(page, returnRoute).pipe(
          run.own(),
          switchMap((result) =>
            result === 'passed'
              ? send$({ bookingId: answer.id, payment3dSecureState: 'SUCCESSFUL' }).pipe(
                  toldAfterBank(),
                )
              : EMPTY,
          ),
        );
      }),
    );
  return send$({});
}
