import { inject, Injectable } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { catchError, EMPTY, filter, Observable, of, switchMap, throwError } from 'rxjs';

import { MatomoEvents } from '../../backend/analytics/matomo-events';
import { MatomoWrapperService } from '../../backend/analytics/matomo-wrapper.service';
import type { Booking } from '../../backend/bookings/booking';
import { FreeFloatingVehicle, isBookedVehicle } from '../../backend/vehicles/free-floating-vehicle';
import { FreeFloatingService } from '../../backend/vehicles/free-floating.service';
import { FailureAlert } from '../../core/errors/failure-alert';
import { LoginLeft } from '../../core/http/http';
import { LoggerService } from '../../core/log/logger.service';
import { RatingService } from '../../core/rating/rating.service';
import { Run, RunState } from '../../core/run/run';
import { DialogService } from '../../dialogs/dialog.service';
import { CardCheckService } from '../../dialogs/logpay-dialog/card-check.service';
import { withCardCheck$ } from '../../dialogs/logpay-dialog/with-card-check';
import { whileWaiting } from '../../dialogs/while-waiting';
import { BookingChanges } from '../../bookings/state/booking-changes';
import { CurrentBookings } from '../../bookings/state/current-bookings.service';
import type { RentalDeed } from '../state/rental-actions';
import { RentalNews } from './rental-news';
import { Question, RentalRequest, RentalRequests } from './rental-requests';
import { REFUSED } from './rental-texts';
import { isEndedBefore, RideQuestions } from './ride-questions';
import { StartQuestions } from './start-questions';

type Answer = Partial<Booking> | null;

/**
 * Rents, pauses and gives back the vehicle that stands there: one step at a time, each from the
 * question to its end, whatever becomes of the screen. What is sent is what the customer was asked.
 */
@Injectable({ providedIn: 'root' })
export class RentalService {
  private readonly bookings = inject(CurrentBookings);
  private readonly cardCheck = inject(CardCheckService);
  private readonly changes = inject(BookingChanges);
  private readonly dialogs = inject(DialogService);
  private readonly failure = inject(FailureAlert);
  private readonly logger = inject(LoggerService);
  private readonly matomo = inject(MatomoWrapperService);
  private readonly news = inject(RentalNews);
  private readonly rating = inject(RatingService);
  private readonly requests = inject(RentalRequests);
  private readonly before = inject(StartQuestions);
  private readonly during = inject(RideQuestions);
  private readonly vehicles = inject(FreeFloatingService);

  private readonly step = new Run<Answer>();
  private question: Question | null = null;
  /** The last request got no answer: it may have booked something. */
  private isInDoubt = false;

  constructor() {
    toObservable(this.step.state).subscribe((state) => this.follow(state));
  }

  /** `rental`: what the customer has now, be it this vehicle or another one. */
  do(does: RentalDeed, vehicle: FreeFloatingVehicle, rental: Booking | null): void {
    if (this.step.state().state !== 'idle') return;
    const booking = rental && isBookedVehicle(vehicle, rental) ? rental : null;
    const question: Question = { does, vehicle, booking };
    const request = this.requests.requestFor(question);
    this.question = question;
    this.step.start(
      request.tag,
      this.clearUp$(question).pipe(
        switchMap(() => this.ask$(question)),
        this.step.own(),
        switchMap(() => this.send$(request)),
        catchError((error: unknown) => {
          return does === 'end' && isEndedBefore(error)
            ? this.during.hasEnded$(question.booking!)
            : throwError(() => error);
        }),
      ),
    );
  }

  private ask$(question: Question): Observable<unknown> {
    switch (question.does) {
      case 'reserve':
        return this.before.reserve$(question);
      case 'cancelReservation':
        return this.before.cancel$();
      case 'start':
        return this.before.start$(question);
      case 'pause':
        return this.during.pause$(question);
      case 'end':
        return this.during.end$(question);
      case 'resume':
      case 'openLock':
        return of(true);
    }
  }

  private send$(request: RentalRequest): Observable<Answer> {
    return withCardCheck$(this.cardCheck, this.step, (card) => this.waiting$(request.send(card)));
  }

  /** Ends when the vehicle stands otherwise than the customer has seen: he sees it now. */
  private clearUp$({ does, vehicle, booking }: Question): Observable<unknown> {
    const isInDoubt = this.isInDoubt || (!!booking && this.changes.isInDoubt(booking));
    if (!isInDoubt || does === 'end') return of(true);
    return this.waiting$(this.bookings.ask$()).pipe(
      catchError((error: unknown) => {
        if (!(error instanceof LoginLeft)) this.failure.tellNoAnswer(error);
        return EMPTY;
      }),
      filter((all) => {
        this.isInDoubt = false;
        if (booking) this.changes.doubt(booking, false);
        const now = all.find((one) => isBookedVehicle(vehicle, one));
        const isAsSeen = now?.id === booking?.id && now?.status === booking?.status;
        if (!isAsSeen) this.news.tellNewState();
        return isAsSeen;
      }),
    );
  }

  private waiting$<T>(request$: Observable<T>): Observable<T> {
    return request$.pipe(whileWaiting(this.dialogs));
  }

  private follow(step: RunState<Answer>): void {
    const question = this.question;
    if (!question || step.state === 'running') return;
    this.question = null;
    this.vehicles.forgetVehicles();
    switch (step.state) {
      case 'done':
        this.finish(question, step.result);
        break;
      case 'refused':
        this.report(step);
        this.refuse(question, step.error);
        break;
      case 'unknown':
        this.isInDoubt = true;
        if (question.booking) this.changes.doubt(question.booking, true);
        this.bookings.lostTrack();
        this.report(step);
        this.failure.tellNoAnswer(step.error);
    }
    this.step.clear();
    // Whatever was told: the next answer shows what is true. A card refused leaves a reservation.
    this.bookings.refresh();
  }

  private finish(question: Question, answer: Answer): void {
    const { does, vehicle, booking } = question;
    // Its card tells the same.
    if (booking && answer) this.changes.changed({ ...booking, ...answer }, booking);
    if (does === 'end') {
      this.bookings.ended(booking);
      this.news.tellEnd(question, answer);
    } else if (does === 'cancelReservation') {
      this.bookings.ended(booking);
      this.news.tellDone(question);
    } else if (!answer) {
      if (does === 'reserve' || does === 'openLock') this.refuse(question, null);
    } else {
      this.bookings.changed(answer as Booking);
      if (does === 'start' && vehicle.type === 'SCOOTER') this.rating.incrementUserActionsCounter();
      // Who sees the lock close needs no word about it.
      if (does !== 'pause' || !booking?.vehicleWithCloseableLock) this.news.tellDone(question);
    }
  }

  private refuse({ does, vehicle }: Question, error: unknown): void {
    if (does === 'end' && vehicle.type === 'SCOOTER') {
      this.matomo.trackEventWithArgs(MatomoEvents.ACTION_ERROR);
    }
    // Nobody says more about a lock.
    const reason = does === 'openLock' ? null : error;
    this.news.tellFailure(REFUSED[does], reason, vehicle.type);
  }

  private report({ id, error }: { readonly id: string; readonly error: unknown }): void {
    this.logger.reportToBackend(error, `FreeFloatingVehicleBottomSheetComponent.${id}`);
  }
}
