import { Component, input, output } from '@angular/core';

import type { Journey } from '../../backend/journeys/journey';
import { AppConfig } from '../../core/config/app-config';
import { TextPipe } from '../../core/text/text.pipe';
import type { FollowedJourney } from '../state/followed-journey';
import { SegmentTimeline } from '../timeline/segment-timeline';
import { JourneyInformation } from './journey-information';

/** What is in an open journey: its legs, what one has to know, and what can be done with it. */
@Component({
  selector: 'app-journey-details',
  imports: [JourneyInformation, SegmentTimeline, TextPipe],
  template: `
    <app-segment-timeline [journey]="followed()" />
    @if (!hasBookingOptions) {
      <app-journey-information [journey]="journey()" [additionalInfo]="additionalInfo()" />
    }
    <div class="buttons">
      <ng-content />
      <button
        type="button"
        class="button primary"
        [disabled]="!isSelectable() || disableButtons() || followed().now().cancelled"
        (click)="selected.emit()"
      >
        {{ 'JOURNEY_BUTTON_BOOKING' | text: 'Buchen' }}
      </button>
    </div>
  `,
  styleUrl: './journey-details.scss',
})
export class JourneyDetails {
  /** As the platform sent it. */
  readonly journey = input.required<Journey>();
  readonly followed = input.required<FollowedJourney>();
  readonly isSelectable = input(false);
  readonly disableButtons = input(false);
  readonly additionalInfo = input<string | null>(null);

  readonly selected = output();

  /** With booking options the booking itself tells what one has to know. */
  protected readonly hasBookingOptions = AppConfig.HAS_BOOKING_OPTIONS;
}
