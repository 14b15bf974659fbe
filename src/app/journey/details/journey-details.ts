import { Component, computed, inject, input, output } from '@angular/core';
import infoIcon from '@material-symbols/svg-400/outlined/info.svg';

import type { Journey } from '../../backend/journeys/journey';
import { AppConfig } from '../../core/config/app-config';
import { SanitizePipe } from '../../core/formats/sanitize.pipe';
import { TextPipe } from '../../core/text/text.pipe';
import { Icon } from '../../ui-kit/icon/icon';
import type { FollowedJourney } from '../state/followed-journey';
import { JourneyInformationService } from '../state/journey-information.service';
import { SegmentTimeline } from '../timeline/segment-timeline';

/** What is in an open journey: its legs, what one has to know, and what can be done with it. */
@Component({
  selector: 'app-journey-details',
  imports: [Icon, SanitizePipe, SegmentTimeline, TextPipe],
  template: `
    <app-segment-timeline [journey]="followed()" />
    @if (footerText()) {
      <div class="footer">
        <app-icon [svg]="infoIcon" />
        <div [innerHTML]="footerText() | sanitize"></div>
      </div>
    }
    <div class="buttons">
      <ng-content />
      <button
        type="button"
        class="button primary"
        [disabled]="!isSelectable() || disableButtons()"
        (click)="selected.emit()"
      >
        {{ 'JOURNEY_BUTTON_BOOKING' | text: 'Buchen' }}
      </button>
    </div>
  `,
  styleUrl: './journey-details.scss',
})
export class JourneyDetails {
  private readonly informations = inject(JourneyInformationService);

  /** As the platform sent it. */
  readonly journey = input.required<Journey>();
  readonly followed = input.required<FollowedJourney>();
  readonly isSelectable = input(false);
  readonly disableButtons = input(false);
  readonly additionalInfo = input<string | null>(null);

  readonly selected = output();

  protected readonly infoIcon = infoIcon;
  /** The booking itself tells it where there are options. */
  protected readonly footerText = computed(() => {
    if (AppConfig.HAS_BOOKING_OPTIONS) return '';
    const more = this.additionalInfo();
    const information = this.informations.getInformationText(this.journey());
    return `${more ? `<b>${more}.</b>` : ''}${information}`;
  });
}
