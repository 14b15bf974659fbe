import { Component, ElementRef, inject } from '@angular/core';

import { FlowStepBase } from '../../ui-kit/flow/flow-base';

/** A page of `app-bottom-sheet-booking-flow`. */
@Component({
  selector: 'app-bottom-sheet-booking-flow-content',
  template: '<ng-content />',
  styles: `
    :host {
      display: block;
      outline: none;
    }
    :host([hidden]) {
      display: none;
    }
  `,
  host: {
    class: 'bottom-sheet-booking-flow-content',
    role: 'group',
    tabindex: '-1',
    '[attr.aria-label]': 'title()',
    '[attr.title]': 'null',
    '[hidden]': '!isActive()',
  },
})
export class BottomSheetBookingFlowContentComponent extends FlowStepBase {
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
}
