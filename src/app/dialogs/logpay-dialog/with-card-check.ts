import { EMPTY, Observable, of, switchMap } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import type { CardCheck } from '../../backend/bookings/booking-requests';
import { AppConfig } from '../../core/config/app-config';
import type { Run } from '../../core/run/run';
import type { CardCheckService } from './card-check.service';

interface Options {
  /** Where the app goes after the bank's page. */
  readonly returnRoute?: string;
  /** The bank said no, or its page was left. */
  readonly onRefused?: () => void;
}

/**
 * Books something within a run. When the card has to be checked first, the same request goes out again
 * for the same booking; it ends without an answer when the check was not passed.
 */
export function withCardCheck$<Answer extends Partial<Booking>>(
  cardCheck: CardCheckService,
  run: Pick<Run<unknown>, 'own'>,
  send: (card: CardCheck) => Observable<Answer | null>,
  { returnRoute, onRefused }: Options = {},
): Observable<Answer | null> {
  const send$ = (card: CardCheck): Observable<Answer | null> =>
    send(card).pipe(
      run.own((answer) => !!answer?.authorizationPageUrl),
      switchMap((answer) => {
        const page = answer?.authorizationPageUrl;
        if (!AppConfig.LOGPAY_3D_SECURE_ENABLED || !page) return of(answer);
        return cardCheck.passCardCheck$(page, returnRoute).pipe(
          run.own(),
          switchMap((result) => {
            if (result === 'passed') {
              return send$({ bookingId: answer.id, payment3dSecureState: 'SUCCESSFUL' });
            }
            if (result === 'refused') onRefused?.();
            return EMPTY;
          }),
        );
      }),
    );
  return send$({});
}
