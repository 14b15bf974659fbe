import { Component, input } from '@angular/core';

import { AnimatedDotComponent, AnimatedDotState } from '../../ui-kit/animated-dot/animated-dot';
import type { ItemIcon } from '../../ui-kit/item-icon/item-icon';
import { StatusInfoItemComponent } from '../../ui-kit/status-info-item/status-info-item';

/** A row that only tells, with the minutes that are left at its end. */
@Component({
  selector: 'app-time-info-item',
  imports: [AnimatedDotComponent, StatusInfoItemComponent],
  template: `
    <app-status-info-item
      border="none"
      [icon]="icon()"
      [label]="label()"
      [sublabel]="sublabel()"
      [showsValue]="true"
    />
    @if (timeInMinutes()) {
      <p [class]="statusClass()">
        <app-animated-dot [state]="statusClass()" />
        <b>{{ timeInMinutes() }}</b> Min.
      </p>
    }
  `,
  host: {
    '[class.top-border]': "border().startsWith('top')",
    '[class.bottom-border]': "border().endsWith('bottom')",
  },
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: flex-end;
      gap: 0 16px;
    }
    :host(.top-border) {
      border-block-start: 1px solid var(--hairline);
    }
    :host(.bottom-border) {
      border-block-end: 1px solid var(--hairline);
    }
    app-status-info-item {
      flex: 1 1 8rem;
    }
    p {
      display: flex;
      align-items: baseline;
      gap: 6px;
      margin: 8px 0;
      font-weight: 600;
    }
    app-animated-dot {
      align-self: center;
    }
    b {
      font: 700 var(--text-figure) var(--face);
      font-variant-numeric: tabular-nums;
    }
  `,
})
export class TimeInfoItemComponent {
  readonly icon = input<ItemIcon>();
  readonly label = input.required<string>();
  readonly sublabel = input<string>();
  readonly timeInMinutes = input<number | null>();
  readonly statusClass = input<AnimatedDotState>('confirmed');
  readonly border = input<'none' | 'top' | 'bottom' | 'top-bottom'>('top');
}
