import { Component, signal } from '@angular/core';

import { ZenMode } from '../../core/home-mode/zen-mode';
import { FilterIconComponent } from '../../home/widgets/filter-icon';
import { modeIcon, modeIconName } from '../../ui-kit/type-icon/mode-icons';
import { StateOfChargeComponent } from '../../ui-kit/state-of-charge/state-of-charge';
import { VehicleBatteryComponent } from '../../home/widgets/vehicle-battery/vehicle-battery';
import { TitleBar } from '../title-bar';

@Component({
  imports: [FilterIconComponent, StateOfChargeComponent, TitleBar, VehicleBatteryComponent],
  template: `
    <app-title-bar>Modes</app-title-bar>
    <p class="modes">
      @for (mode of modes; track mode) {
        <app-filter-icon
          [imageSource]="modeIcon(mode, mode === current())"
          [imageAlt]="modeIconName(mode)"
          [ariaPressed]="mode === current()"
          [showBadge]="mode === 'CAR' || mode === 'PUBLIC_TRANSPORT'"
          [numberOfBookings]="mode === 'CAR' ? 2 : 1"
          (click)="current.set(mode)"
        />
      }
    </p>
    @for (percent of [5, 30, 60, 80, 95]; track percent) {
      <p>
        <app-vehicle-battery [batteryCapacity]="percent" [distance]="percent / 5" />
        <app-state-of-charge [stateOfCharge]="percent" />
      </p>
    }
  `,
  styles: `
    .modes {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      gap: 4px 32px;
    }
  `,
  host: { class: 'page' },
})
export default class ModesDemo {
  protected readonly modes = Object.values(ZenMode);
  protected readonly current = signal<ZenMode>('PUBLIC_TRANSPORT');
  protected readonly modeIcon = modeIcon;
  protected readonly modeIconName = modeIconName;
}
