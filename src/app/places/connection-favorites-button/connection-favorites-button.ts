import { Component, input, output } from '@angular/core';

import type { FavoriteConnectionContent } from '../../backend/favorites/favorite-contents';
import { FavoriteHeart } from '../favorite-heart/favorite-heart';
import { connectionFavoriteKind } from './connection-favorite-kind';

@Component({
  selector: 'app-connection-favorites-button',
  imports: [FavoriteHeart],
  template: `
    @if (connection(); as connection) {
      <app-favorite-heart
        [item]="connection"
        [kind]="kind"
        (added)="favoriteAdded.emit($event)"
        (removed)="favoriteRemoved.emit($event)"
      />
    }
  `,
})
export class ConnectionFavoritesButtonComponent {
  readonly connection = input<FavoriteConnectionContent | null>();
  readonly favoriteAdded = output<FavoriteConnectionContent>();
  readonly favoriteRemoved = output<FavoriteConnectionContent>();

  protected readonly kind = connectionFavoriteKind();
}
