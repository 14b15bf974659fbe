import { Component } from '@angular/core';
import cancelledIcon from '@material-symbols/svg-400/outlined/cancel.svg';

import { TextPipe } from '../../core/text/text.pipe';
import { Icon } from '../../ui-kit/icon/icon';

/** Marks a cancelled departure with an icon and text, which are harder to miss than a struck-out time. */
@Component({
  selector: 'app-cancelled-badge',
  imports: [Icon, TextPipe],
  template: `
    <app-icon [svg]="cancelledIcon" />
    {{ 'ZEN_PUBLIC_TRANSPORT_PLACE_CARD_DEPARTURE_CANCELLED' | text: 'Fällt aus' }}
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 4px;
      padding: 3px 8px 3px 6px;
      color: var(--brand);
      border: 1px solid currentColor;
      border-radius: var(--radius-badge);
      font: 700 var(--text-small) var(--face);
    }
    app-icon {
      inline-size: 1.125rem;
      block-size: 1.125rem;
    }
  `,
})
export class CancelledBadge {
  protected readonly cancelledIcon = cancelledIcon;
}
