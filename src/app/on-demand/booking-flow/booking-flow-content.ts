import { Component } from '@angular/core';

import { FlowStepBase } from '../../ui-kit/flow/flow-base';

/** A page of `app-bottom-sheet-booking-flow`. */
@Component({
  selector: 'app-bottom-sheet-booking-flow-content',
  template: '<ng-content />',
  styleUrl: '../../ui-kit/flow/flow-step.scss',
  host: { class: 'bottom-sheet-booking-flow-content' },
})
export class BottomSheetBookingFlowContentComponent extends FlowStepBase {}
