import { Component, computed, inject, input, model, output, signal } from '@angular/core';
import switchIcon from '@material-symbols/svg-400/outlined/swap_vert.svg';

import type { JourneySearchRequestSource } from '../../backend/journeys/journey-search';
import { JourneyRequestService } from '../../backend/journeys/journey-request.service';
import type { Place } from '../../backend/places/place';
import { DatePipe } from '../../core/formats/date.pipe';
import { PlaceNamePipe } from '../../core/formats/place-name.pipe';
import { TextPipe } from '../../core/text/text.pipe';
import { openDatetimepickerDialog } from '../../dialogs/datetimepicker-dialog/open-datetimepicker-dialog';
import { DialogService } from '../../dialogs/dialog.service';
import { PlaceSelectComponent } from '../../places/place-select/place-select';
import {
  ButtonToggleButtonComponent,
  ButtonToggleComponent,
} from '../../ui-kit/button-toggle/button-toggle';
import { Icon } from '../../ui-kit/icon/icon';
import type { JourneySearchFormData } from '../state/journey-search-settings';
import { withPlaces } from '../state/with-places';
import { VantroOptions } from './vantro-options';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/**
 * From where, to where, and when. Its host always has in `formData` what the passenger sees, and hears
 * by `formDataChanged` of each change that asks for another search.
 */
@Component({
  selector: 'app-journey-search-form',
  imports: [
    ButtonToggleButtonComponent,
    ButtonToggleComponent,
    DatePipe,
    Icon,
    PlaceNamePipe,
    PlaceSelectComponent,
    TextPipe,
    VantroOptions,
  ],
  templateUrl: './search-form.html',
  styleUrl: './search-form.scss',
})
export class JourneySearchFormComponent {
  private readonly dialogs = inject(DialogService);
  private readonly request = inject(JourneyRequestService);
  private readonly text = inject(TextPipe);

  readonly formData = model<JourneySearchFormData>({});
  readonly minDate = input<Date>();
  readonly maxDate = input<Date>();
  readonly isVantroScreen = input(false);
  readonly formDataChanged = output<JourneySearchFormData>();

  protected readonly switchIcon = switchIcon;
  /** Which end is being chosen. */
  protected readonly choosing = signal<'start' | 'end' | null>(null);
  private proposed?: number;
  protected readonly isStartTime = computed(() => !!this.formData().isStartTime);

  switchPlaces(): void {
    const { startPlace, endPlace } = this.formData();
    this.change('START_END_SWITCH', { startPlace: endPlace, endPlace: startPlace });
  }

  setIsStartTime(isStartTime: boolean): void {
    const { isStartTime: former, time } = this.formData();
    if (isStartTime === former) return;
    const now = Date.now();
    if (!isStartTime && (time ?? 0) < now + MINUTE) {
      this.change('TIME_CHANGED', { isStartTime, time: this.proposeArrival() });
    } else {
      // Who only looked at the arrival leaves now, as before.
      const isProposed = isStartTime && time === this.proposed;
      this.change('TIME_CHANGED', { isStartTime, ...(isProposed && { time: now }) });
    }
  }

  /** In an hour: what is to arrive by now has left already. */
  proposeArrival(): number {
    this.proposed = Date.now() + HOUR;
    return this.proposed;
  }

  openStartPlaceSelect(): void {
    this.choosing.set('start');
  }

  openEndPlaceSelect(): void {
    this.choosing.set('end');
  }

  selectPlace(place: Place): void {
    const data = this.formData();
    if (this.choosing() === 'start') this.change('START_CHANGED', withPlaces(data, place, null));
    else this.change('END_CHANGED', withPlaces(data, null, place));
    this.choosing.set(null);
  }

  selectConnection([startPlace, endPlace]: readonly [Place, Place]): void {
    this.choosing.set(null);
    this.change('RECENT_CONNECTION_SEARCH', { startPlace, endPlace });
  }

  openTimeDialog(): void {
    const { time } = this.formData();
    const title = this.isStartTime()
      ? this.text.transform('JOURNEY_SEARCH_FORM_DEPARTURE_TITLE', 'Abfahrtszeit')
      : this.text.transform('JOURNEY_SEARCH_FORM_ARRIVAL_TITLE', 'Ankunftszeit');
    const date = time ? new Date(time) : new Date();
    const data = { title, date, minDate: this.minDate(), maxDate: this.maxDate() };
    openDatetimepickerDialog(this.dialogs, { data })
      ?.afterClosed()
      .subscribe((result) => {
        if (result?.date) this.change('TIME_CHANGED', { time: result.date.getTime() });
      });
  }

  private change(source: JourneySearchRequestSource, change: Partial<JourneySearchFormData>): void {
    this.formData.update((data) => ({ ...data, ...change }));
    this.request.setRequestSource(source);
    this.formDataChanged.emit(this.formData());
  }
}
