import { Component, inject, input, output } from '@angular/core';

import type { FavoriteConnectionContent } from '../../backend/favorites/favorite-contents';
import { FavoritesService } from '../../backend/favorites/favorites.service';
import { FavoriteHeart, FavoriteKind } from '../favorite-heart/favorite-heart';

/** The heart of a way from one place to another. The way back has its own. */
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
  private readonly favorites = inject(FavoritesService);

  readonly connection = input<FavoriteConnectionContent | null>();
  readonly favoriteAdded = output<FavoriteConnectionContent>();
  readonly favoriteRemoved = output<FavoriteConnectionContent>();

  protected readonly kind: FavoriteKind<FavoriteConnectionContent> = {
    owner: 'ConnectionFavoritesButtonComponent',
    find$: (connection) => this.favorites.getConnectionFavorite$(connection),
    add$: (connection) => this.favorites.createConnection(connection),
    remove$: (connection) => this.favorites.removeConnection(connection),
    removedText: ['CONNECTION_FAVORITES_BUTTON_DELETE_FAVORITE', 'Favorit entfernt'],
    undoText: ['CONNECTION_FAVORITES_BUTTON_REVERT', 'Rückgängig machen'],
  };
}
