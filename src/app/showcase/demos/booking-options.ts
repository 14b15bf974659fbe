import { Component, inject, signal } from '@angular/core';
import peopleIcon from '@material-symbols/svg-400/outlined/group.svg';

import type { BookingOption } from '../../core/options/booking-option';
import { openBookingOptionsDialog } from '../../dialogs/booking-options-dialog/open-booking-options-dialog';
import { DialogService } from '../../dialogs/dialog.service';
import { BookingOptionsComponent } from '../../ui-kit/booking-options/booking-options';
import { BookingOptionWrapperComponent } from '../../on-demand/option-wrapper/option-wrapper';
import { TitleBar } from '../title-bar';

const createSrConfig = (text: string, textPlural: string) => ({
  adding: `${text} hinzufügen`,
  removing: `${text} entfernen`,
  text,
  textPlural,
});

@Component({
  imports: [BookingOptionsComponent, BookingOptionWrapperComponent, TitleBar],
  template: `
    <app-title-bar>Booking options</app-title-bar>
    <p>
      <button type="button" class="button outline" (click)="open()">Ansehen</button>
    </p>
    <app-booking-option-wrapper
      text="Ändern"
      [initialBookingOptions]="options()"
      (handleSelectedOptions)="update($event)"
    />
    <app-booking-options [bookingOptions]="options()" (changeHandler)="showResult([$event])" />
    <p role="status">{{ result() }}</p>
  `,
  host: { class: 'page' },
})
export default class BookingOptionsDemo {
  private readonly dialogs = inject(DialogService);
  protected readonly result = signal('');
  protected readonly options = signal<readonly BookingOption[]>([
    {
      id: 'adult',
      type: 'countable',
      count: 1,
      text: 'Erwachsene',
      icon: { svg: peopleIcon },
      counterConfig: { min: 1, max: 3, srConfig: createSrConfig('Erwachsener', 'Erwachsene') },
    },
    {
      id: 'childSeat',
      type: 'countable',
      count: 0,
      text: 'Kindersitz',
      subText: 'Bis 36 kg und 150 cm',
      counterConfig: { min: 0, srConfig: createSrConfig('Kindersitz', 'Kindersitze') },
    },
    { id: 'luggage', type: 'selectable', count: 0, text: 'Gepäck' },
    { id: 'wheelchair', type: 'radio', count: 0, text: 'Rollstuhl' },
    { id: 'walker', type: 'radio', count: 1, text: 'Rollator' },
  ]);

  protected open(): void {
    const data = { title: 'Bestelloptionen', bookingOptions: this.options(), disabled: true };
    openBookingOptionsDialog(this.dialogs, { data });
  }

  protected update(options: readonly BookingOption[]): void {
    this.options.set(options);
    this.showResult(options);
  }

  protected showResult(options: readonly BookingOption[]): void {
    this.result.set(options.map(({ id, count }) => `${id} ${count}`).join(', '));
  }
}
