import { Component, inject, signal } from '@angular/core';
import clockIcon from '@material-symbols/svg-400/outlined/schedule.svg';

import { DateTimePipe } from '../../core/formats/date-time.pipe';
import { DatePipe } from '../../core/formats/date.pipe';
import {
  DatetimepickerDialogData,
  openDatetimepickerDialog,
} from '../../dialogs/datetimepicker-dialog/open-datetimepicker-dialog';
import { DialogService } from '../../dialogs/dialog.service';
import {
  DateTimeSelectionComponent,
  DateTimeSelectionResult,
} from '../../ui-kit/date-time/date-time-selection';
import { DatetimepickerV2Component } from '../../ui-kit/date-time/datetimepicker-v2';
import { FormDatepickerComponent } from '../../ui-kit/date-time/form-datepicker';
import { FormTimepickerComponent } from '../../ui-kit/date-time/form-timepicker';
import { FormInputErrorComponent } from '../../ui-kit/form-input/form-input-error';
import { TitleBar } from '../title-bar';

@Component({
  imports: [
    DatePipe,
    DateTimePipe,
    DatetimepickerV2Component,
    DateTimeSelectionComponent,
    FormDatepickerComponent,
    FormInputErrorComponent,
    FormTimepickerComponent,
    TitleBar,
  ],
  template: `
    <app-title-bar>Date and time</app-title-bar>
    <p>
      <button type="button" class="button outline" (click)="open({ title: 'Abfahrtszeit' })">
        Abfahrtszeit
      </button>
      <button
        type="button"
        class="button outline"
        (click)="open({ selectArrivalOrDeparture: true, isStartTime: true, date: now })"
      >
        Abfahrt oder Ankunft
      </button>
    </p>
    <p role="status">
      {{ result()?.date | date: 'DD.MM.YYYY, HH:mm:ss' }} {{ result()?.isStartTime }}
    </p>
    <app-date-time-selection
      [showQuickActions]="false"
      (dateTimeSelectionChanged)="result.set($event.dateTimeSelectionResult)"
    />
    <p>{{ moment() | dateTime }}</p>
    <app-datetimepickerv2
      text="Von"
      [selectedDate]="moment()"
      [minDate]="now"
      (dateTimeChanged)="moment.set($event)"
    />
    <app-datetimepickerv2
      text="Tag"
      disableTimePicker
      [selectedDate]="moment()"
      (dateTimeChanged)="moment.set($event)"
    />
    <app-datetimepickerv2
      disableDatePicker
      [icon]="clockIcon"
      [selectedDate]="moment()"
      (dateTimeChanged)="moment.set($event)"
    />
    <app-form-datepicker label="Geburtsdatum" [required]="true">
      <app-form-input-error error-text-content errorText="Bitte gib dein Geburtsdatum an." />
    </app-form-datepicker>
    <app-form-timepicker label="Rückgabe" selectedTime="08:05" disabled />
  `,
  host: { class: 'page' },
})
export default class DateTimeDemo {
  private readonly dialogs = inject(DialogService);
  protected readonly clockIcon = clockIcon;
  protected readonly now = new Date();
  protected readonly moment = signal(this.now);
  protected readonly result = signal<DateTimeSelectionResult | undefined>(undefined);

  protected open(data: DatetimepickerDialogData): void {
    const dialog = openDatetimepickerDialog(this.dialogs, { data });
    dialog?.afterClosed().subscribe((result) => this.result.set(result));
  }
}
