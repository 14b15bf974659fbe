import { Component } from '@angular/core';

import { FlowStepBase } from './flow-base';

/** A step of `app-flow`. */
@Component({
  selector: 'app-flow-content',
  template: '<ng-content />',
  styleUrl: './flow-step.scss',
  host: { class: 'flow-content' },
})
export class FlowContentComponent extends FlowStepBase {}
