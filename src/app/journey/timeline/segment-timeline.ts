import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import cancelledIcon from '@material-symbols/svg-400/outlined/cancel.svg';
import downIcon from '@material-symbols/svg-400/outlined/keyboard_arrow_down.svg';
import upIcon from '@material-symbols/svg-400/outlined/keyboard_arrow_up.svg';

import type { JourneySegment } from '../../backend/journeys/journey';
import { DateFormat } from '../../core/formats/date-formats';
import { DatePipe } from '../../core/formats/date.pipe';
import { DistancePipe } from '../../core/formats/distance.pipe';
import { TextPipe } from '../../core/text/text.pipe';
import { DelayMark } from '../../ui-kit/delay-mark/delay-mark';
import { Icon } from '../../ui-kit/icon/icon';
import { LineBadge } from '../../ui-kit/line-badge/line-badge';
import { Courses, hasStopsBetween } from '../state/courses';
import type { FollowedJourney } from '../state/followed-journey';
import { legDuration } from '../state/leg-duration';
import { rideName } from '../state/leg-names';
import {
  arrivalOf,
  departureOf,
  isPublicTransport,
  isWalk,
  legsOf,
  missedRides,
} from '../state/legs';
import { placeDetails } from '../state/place-details';
import { spokenLeg } from '../state/spoken-leg';
import { StopsBetween } from './stops-between';

/** The legs of a journey from top to bottom, with their stops, times and delays. */
@Component({
  selector: 'app-segment-timeline',
  imports: [DatePipe, DelayMark, Icon, LineBadge, NgTemplateOutlet, StopsBetween, TextPipe],
  templateUrl: './segment-timeline.html',
  styleUrl: './segment-timeline.scss',
})
export class SegmentTimeline {
  private readonly distances = inject(DistancePipe);
  private readonly text = inject(TextPipe);

  readonly journey = input.required<FollowedJourney>();

  protected readonly HOUR_AND_MINUTE = DateFormat.hourMinute24;
  protected readonly icons = { cancelledIcon, downIcon, upIcon };

  private readonly open = signal<ReadonlySet<number>>(new Set());

  protected readonly legs = computed(() => {
    const journey = this.journey().now();
    const missed = missedRides(journey);
    return legsOf(journey).map((leg) => this.view(leg, missed.has(leg)));
  });

  protected isOpen(index: number): boolean {
    return this.open().has(index);
  }

  protected toggleShowLineData({ tripId }: JourneySegment, index: number): void {
    const open = new Set(this.open());
    if (!open.delete(index)) {
      open.add(index);
      if (tripId && isUnknown(this.journey().courses(), tripId)) this.journey().askAgain(tripId);
    }
    this.open.set(open);
  }

  private view(segment: JourneySegment, isMissed: boolean) {
    const isTransit = isPublicTransport(segment);
    const { destinationName, lengthInM, modalType, startPrediction, endPrediction } = segment;
    const hasArrivalDelay = isTransit || modalType === 'VANTRO' || isWalk(segment);
    const isOwnRide = modalType === 'CAR_SHARING' || modalType === 'BIKE_SHARING';
    const distance = isOwnRide && lengthInM ? this.distances.transform(lengthInM) : '';
    return {
      segment,
      isMissed,
      isWalk: isWalk(segment),
      name: rideName(segment, this.text),
      towards: isTransit || modalType === 'VANTRO' ? (destinationName ?? '') : distance,
      duration: legDuration(segment, this.text),
      hasStops: hasStopsBetween(segment),
      spoken: spokenLeg(segment, this.text),
      start: {
        time: departureOf(segment)?.planned,
        delay: isTransit ? departureOf(segment)?.delay : null,
        name: startPrediction?.location?.name,
        details: placeDetails(startPrediction, segment),
      },
      end: {
        time: arrivalOf(segment)?.planned,
        delay: hasArrivalDelay ? arrivalOf(segment)?.delay : null,
        name: endPrediction?.location?.name,
        details: placeDetails(endPrediction, segment),
      },
    };
  }
}

/** The platform had no answer, or one without a course. */
function isUnknown(courses: Courses, tripId: string): boolean {
  const load = courses.get(tripId);
  return load?.state === 'failed' || (load?.state === 'answer' && !load.value?.linePredictions);
}
