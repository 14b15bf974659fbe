import { Component, input, output } from '@angular/core';

import type { FreeFloatingVehicle } from '../../../backend/vehicles/free-floating-vehicle';
import { EnumNamePipe } from '../../../core/formats/enum-name.pipe';
import { PricingPipe } from '../../../core/formats/pricing.pipe';
import { TextPipe } from '../../../core/text/text.pipe';
import { BackButtonComponent } from '../../../ui-kit/back-button/back-button';
import { LogoIconComponent } from '../../sharing/logo-icon/logo-icon';
import { VehicleBatteryComponent } from '../../widgets/vehicle-battery/vehicle-battery';

/** What the chosen vehicle is, costs and has in its battery. It can't be booked here yet, and says so. */
@Component({
  selector: 'app-free-floating-vehicle-bottom-sheet',
  imports: [
    BackButtonComponent,
    EnumNamePipe,
    LogoIconComponent,
    PricingPipe,
    TextPipe,
    VehicleBatteryComponent,
  ],
  templateUrl: './vehicle-sheet.html',
  styleUrl: './vehicle-sheet.scss',
})
export class FreeFloatingVehicleBottomSheetComponent {
  readonly freeFloatingVehicle = input.required<FreeFloatingVehicle>();
  readonly isBottomSheetOnFullscreen = input(false);
  readonly closed = output<FreeFloatingVehicle>();
}
