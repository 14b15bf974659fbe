import { Component, inject, signal } from '@angular/core';
import peopleIcon from '@material-symbols/svg-400/outlined/group.svg';

import type { BookingOption } from '../../core/options/booking-option';
import { openBookingOptionsDialog } from '../../dialogs/booking-options-dialog/open-booking-options-dialog';
import { DialogService } from '../../dialogs/dialog.service';
import { BookingOptionsComponent } from '../../ui-kit/booking-options/booking-options';
import { BookingOptionWrapperComponent } from '../../on-demand/option-wrapper/option-wrapper';
import { TitleBar } from '../title-bar';

const spoken = (text: string, textPlural: string) => ({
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
      (handleSelectedOptions)="take($event)"
    />
    <app-booking-options [bookingOptions]="options()" (changeHandler)="tell([$event])" />
    <p role="status">{{ told() }}</p>
  `,
  host: { class: 'page' },
})
export default class BookingOptionsDemo {
  private readonly dialogs = inject(DialogService);
  protected readonly told = signal('');
  protected readonly options = signal<readonly BookingOption[]>([
    {
      id: 'adult',
      type: 'countable',
      count: 1,
      text: 'Erwachsene',
      icon: { svg: peopleIcon },
      counterConfig: { min: 1, max: 3, srConfig: spoken('Erwachsener', 'Erwachsene') },
    },
    {
      id: 'childSeat',
      type: 'countable',
      count: 0,
      text: 'Kindersitz',
      subText: 'Bis 36 kg und 150 cm',
      counterConfig: { min: 0, srConfig: spoken('Kindersitz', 'Kindersitze') },
    },
    { id: 'luggage', type: 'selectable', count: 0, text: 'Gepäck' },
    { id: 'wheelchair', type: 'radio', count: 0, text: 'Rollstuhl' },
    { id: 'walker', type: 'radio', count: 1, text: 'Rollator' },
  ]);

  protected open(): void {
    const data = { title: 'Bestelloptionen', bookingOptions: this.options(), disabled: true };
    openBookingOptionsDialog(this.dialogs, { data });
  }

  protected take(options: readonly BookingOption[]): void {
    this.options.set(options);
    this.tell(options);
  }

  protected tell(options: readonly BookingOption[]): void {
    this.told.set(options.map(({ id, count }) => `${id} ${count}`).join(', '));
  }
}
