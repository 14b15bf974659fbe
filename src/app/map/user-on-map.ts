import { effect, inject, Signal, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { filter, switchMap } from 'rxjs';

import { AppConfig } from '../core/config/app-config';
import { SnackbarService } from '../core/notice/snackbar.service';
import type { Position } from '../core/position/map.service';
import { TextService } from '../core/text/text.service';
import type { MapboxMap } from './engine/mapbox-map';
import { UserPositionService } from './state/user-position.service';

/** The passenger on a map: always shown, and followed from `locate` until he moves the map himself. */
export class UserOnMap {
  private readonly snackbar = inject(SnackbarService);
  private readonly texts = inject(TextService);

  readonly position = toSignal<Position | null>(inject(UserPositionService).position$, {
    initialValue: null,
  });
  private readonly isFollowed = signal(false);

  constructor(private readonly map: Signal<MapboxMap | null>) {
    effect(() => map()?.showUser(this.position()));
    effect(() => {
      const position = this.position();
      if (position && this.isFollowed()) untracked(map)?.setView(position);
    });
    toObservable(map)
      .pipe(
        filter((one) => !!one),
        switchMap((one) => one.onUserMove$()),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.isFollowed.set(false));
  }

  locate(): void {
    const position = this.position();
    if (!position) {
      this.snackbar.openInformation(
        this.texts.getText(
          'MAP_POSITION_UNKNOWN',
          'Deine Position ist nicht bekannt. Erlaube den Zugriff auf den Standort.',
        ),
      );
      return;
    }
    this.isFollowed.set(true);
    const zoom = Math.max(this.map()!.getZoom(), AppConfig.DEFAULT_MAP_CENTER_ZOOM);
    this.map()!.setView({ ...position, zoom });
  }
}
