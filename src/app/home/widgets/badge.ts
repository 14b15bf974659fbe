import { Component, input } from '@angular/core';

/** A number in a small circle. The parent positions it. */
@Component({
  selector: 'app-badge',
  template: `
    <svg viewBox="0 0 12 12">
      <circle cx="6" cy="6" r="6" />
      <text x="6" y="6" dy=".36em" text-anchor="middle">{{ number() }}</text>
    </svg>
  `,
  styles: `
    :host {
      display: block;
      inline-size: 0.75rem;
      block-size: 0.75rem;
      line-height: 0;
    }
    circle {
      fill: var(--brand);
    }
    text {
      fill: #fff;
      font-size: 9px;
      font-weight: 700;
    }
  `,
})
export class BadgeComponent {
  readonly number = input.required<number>();
}
