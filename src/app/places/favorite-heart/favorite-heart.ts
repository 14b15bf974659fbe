import { Component, input, output } from '@angular/core';
import fullHeart from '@material-symbols/svg-400/outlined/favorite-fill.svg';
import emptyHeart from '@material-symbols/svg-400/outlined/favorite.svg';

import { Icon } from '../../ui-kit/icon/icon';
import { FavoriteKind, FavoriteToggle } from './favorite-toggle';

/** Keeps something among the favourites, or lets it go. */
@Component({
  selector: 'app-favorite-heart',
  imports: [Icon],
  template: `
    <!-- The button stays enabled for the browser: a disabled one would lose the focus. -->
    <button
      type="button"
      [class]="label() ? 'button' : 'icon-button'"
      [attr.aria-disabled]="favorite.processing()"
      [attr.aria-label]="favorite.label() + ': ' + kind().nameOf(item())"
      (click)="favorite.toggle()"
    >
      <app-icon [svg]="favorite.isFavorite() ? fullHeart : emptyHeart" />
      {{ label() }}
    </button>
  `,
  // Chosen is filled, never red: a column of hearts stays quiet.
  styles: `
    :host {
      color: var(--ink-2);
    }
  `,
})
export class FavoriteHeart<T> {
  readonly item = input.required<T>();
  readonly kind = input.required<FavoriteKind<T>>();
  /** Without one there is only the heart. */
  readonly label = input<string>();
  readonly added = output<T>();
  readonly removed = output<T>();

  protected readonly emptyHeart = emptyHeart;
  protected readonly fullHeart = fullHeart;
  protected readonly favorite = new FavoriteToggle<T>(this.item, this.kind, {
    added: (item) => this.added.emit(item),
    removed: (item) => this.removed.emit(item),
  });
}
