import { Component, inject } from '@angular/core';

import type { TandroCar } from '../../backend/contracts/tandro.service';
import { HOUR } from '../../core/time/durations';
import { DialogService } from '../../dialogs/dialog.service';
import { openCreateScheduleDialog } from '../../tandro/dialogs/open-create-schedule-dialog';
import { openEditSharingSlotDialog } from '../../tandro/dialogs/open-edit-sharing-slot-dialog';
import { ReleaseCalendarComponent } from '../../tandro/releases/release-calendar';
import { calendarEntries } from '../../tandro/state/calendar-entries';
import { TitleBar } from '../title-bar';

const CAR: TandroCar = {
  id: 1,
  model: 'Elster Kombi mit langem Namen',
  licenseNumber: 'MO-LS 314',
  groupReleasableOnWeekdays: ['MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY'],
};

@Component({
  imports: [ReleaseCalendarComponent, TitleBar],
  template: `
    <app-title-bar>Own car</app-title-bar>
    <p>
      <button type="button" class="button outline" (click)="lend()">Neue Freigabe</button>
      <button type="button" class="button outline" (click)="edit(24)">Künftige</button>
      <button type="button" class="button outline" (click)="edit(-1)">Laufende</button>
      <button type="button" class="button outline" (click)="edit(-24)">Vergangene</button>
    </p>
    <app-release-calendar layout="listMonth" [entries]="entries" />
  `,
  host: { class: 'page' },
})
export default class OwnCarDemo {
  private readonly dialogs = inject(DialogService);
  private readonly now = Date.now();
  protected readonly entries = calendarEntries(
    {
      holidayDTOs: [{ id: 1, name: 'Feiertag', date: this.now }],
      tandroSharingSlotDTOs: [this.slot(-1)],
    },
    'Tandro-Freigabe',
  );

  protected lend(): void {
    const [startTime, endTime] = [this.now, this.now + HOUR];
    openCreateScheduleDialog(this.dialogs, { startTime, endTime, myCar: CAR });
  }

  protected edit(from: number): void {
    openEditSharingSlotDialog(this.dialogs, { slot: this.slot(from), myCar: CAR });
  }

  private slot(from: number) {
    const startDateTime = this.now + from * HOUR;
    return { id: from, scheduleId: 1, startDateTime, endDateTime: startDateTime + 3 * HOUR };
  }
}
