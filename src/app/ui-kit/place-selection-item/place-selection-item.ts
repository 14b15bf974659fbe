import { Component, computed, inject, input, output } from '@angular/core';

import { DistancePipe } from '../../core/formats/distance.pipe';
import { Figure } from '../figure/figure';

/**
 * A place in a list: how far away and what is there, then its name. What the list's owner puts
 * inside (a heart, a way there) stands at the end and is no part of the tap on the place.
 */
@Component({
  selector: 'app-place-selection-item',
  imports: [Figure],
  templateUrl: './place-selection-item.html',
  styleUrl: './place-selection-item.scss',
  host: {
    '[class.top-border]': "border().startsWith('top')",
    '[class.bottom-border]': "border().endsWith('bottom')",
  },
})
export class PlaceSelectionItemComponent {
  private readonly distancePipe = inject(DistancePipe);

  /** An element with the attribute `place-name` inside takes its place, to mark what was found. */
  readonly label = input<string>();
  readonly sublabel = input<string>();
  /** In metres; 0 is not told. */
  readonly distance = input<number | null>();
  /** The addresses of 20 px squares. */
  readonly iconPaths = input<readonly (string | null | undefined)[]>();
  /** A word that stands for the place ("Zuhause"); the distance then goes to the second line. */
  readonly status = input<string>();
  readonly border = input<'none' | 'top' | 'bottom' | 'top-bottom'>('none');
  readonly customAriaLabelText = input<string>();
  readonly itemClicked = output<void>();

  protected readonly icons = computed(() => (this.iconPaths() ?? []).filter((path) => !!path));
  protected readonly distanceText = computed(() => {
    const distance = this.distance();
    return distance ? this.distancePipe.transform(distance) : '';
  });
  protected readonly details = computed(() =>
    [this.sublabel(), this.status() && this.distanceText().replace(' ', '\u00a0')]
      .filter((text) => !!text)
      .join(' · '),
  );
}
