import { Component, ElementRef, inject } from '@angular/core';

import { FlowStepBase } from './flow-base';

/** A step of `app-flow`. Hidden ones stay in the page, so their forms keep what was typed. */
@Component({
  selector: 'app-flow-content',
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
    class: 'flow-content',
    role: 'group',
    tabindex: '-1',
    '[attr.aria-label]': 'title()',
    '[attr.title]': 'null',
    '[hidden]': '!isActive()',
  },
})
export class FlowContentComponent extends FlowStepBase {
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
}
