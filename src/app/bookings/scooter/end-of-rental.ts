import { inject, Injectable } from '@angular/core';
import { defer } from 'rxjs';

import { MatomoEvents } from '../../backend/analytics/matomo-events';
import { MatomoWrapperService } from '../../backend/analytics/matomo-wrapper.service';
import type { Booking } from '../../backend/bookings/booking';
import { bookedVehicle } from '../../backend/vehicles/free-floating-vehicle';
import { FreeFloatingService } from '../../backend/vehicles/free-floating.service';
import { DialogType } from '../../core/dialog/dialogs';
import { FailureAlert } from '../../core/errors/failure-alert';
import { TextPipe } from '../../core/text/text.pipe';
import { DialogService } from '../../dialogs/dialog.service';
import { whileWaiting } from '../../dialogs/while-waiting';
import { RentalNews } from '../../sharing/rental/rental-news';
import { RentalRequests } from '../../sharing/rental/rental-requests';
import { isEndedBefore, RideQuestions } from '../../sharing/rental/ride-questions';
import { BookingDeeds, Deed } from '../deeds/booking-deeds.service';
import { scooterTexts } from './scooter-texts';

/** Gives back a vehicle that may stand anywhere. */
@Injectable({ providedIn: 'root' })
export class EndOfRental {
  private readonly analytics = inject(MatomoWrapperService);
  private readonly deeds = inject(BookingDeeds);
  private readonly dialogs = inject(DialogService);
  private readonly failure = inject(FailureAlert);
  private readonly news = inject(RentalNews);
  private readonly requests = inject(RentalRequests);
  private readonly rides = inject(RideQuestions);
  private readonly text = inject(TextPipe);
  private readonly vehicles = inject(FreeFloatingService);

  end(booking: Booking): Deed {
    const words = scooterTexts(booking);
    const isCounted = booking.mobilityType === 'SCOOTER';
    const count = (event: readonly string[]) => {
      if (isCounted) this.analytics.trackEventWithArgs(event);
    };
    const refused = {
      title: this.text.transform(...words.endFailedTitle),
      text: this.text.transform(...words.endFailed),
    };
    return {
      tag: 'BookingScooterComponent.endRental',
      ask$: defer(() => {
        count(MatomoEvents.BOOKING_END);
        return this.deeds.confirm$({
          title: this.text.transform(...words.endTitle),
          text: this.text.transform(...words.end),
          matomoEvents: isCounted
            ? {
                confirmed: MatomoEvents.BOOKING_END_CONFIRMED,
                aborted: MatomoEvents.BOOKING_END_ABORTED,
              }
            : undefined,
        });
      }),
      send: (known) =>
        this.requests
          .requestFor({ does: 'end', vehicle: bookedVehicle(known), booking: known })
          .send({})
          .pipe(whileWaiting(this.dialogs)),
      tellDone: (_, ended) => {
        this.vehicles.forgetVehicles();
        if (!ended.totalCharge) this.deeds.reload(ended);
        this.dialogs.openAlertDialog({
          direct: true,
          data: {
            type: DialogType.SUCCESS,
            title: this.text.transform(...words.endedTitle),
            text: this.news.withCost(this.text.transform(...words.ended), ended),
          },
        });
      },
      onFailure: () => {
        this.vehicles.forgetVehicles();
        count(MatomoEvents.ACTION_ERROR);
      },
      refused,
      tellRefused: (error) => {
        if (isEndedBefore(error)) this.rides.hasEnded$(booking).subscribe();
        else this.failure.tell(error, refused.title, refused.text);
      },
    };
  }
}
