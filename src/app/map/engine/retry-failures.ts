import type { Map, Tile, VectorTileSource } from 'maplibre-gl';
import { exhaustMap, filter, merge, Observable, Subject, take, tap, timer } from 'rxjs';

import { MINUTE, SECOND } from '../../core/time/durations';

interface Failure {
  readonly sourceId: string;
  /** Missing if the description of the source failed, which says where its tiles are. */
  readonly tile?: Tile;
}

const FIRST_DELAY = 10 * SECOND;
const MAX_DELAY = MINUTE;

/**
 * Loads what a map is missing: at once when `resumedOrOnline$` emits, otherwise less and less often until the map
 * is complete. The renderer itself would only do so when the user moves the map, and for a whole source never.
 */
export function retryFailures(map: Map, resumedOrOnline$: Observable<unknown>): void {
  const failures: Failure[] = [];
  const failed$ = new Subject<void>();
  let delay = FIRST_DELAY;

  map.on('error', (event) => {
    // The renderer adds these properties if a source or a tile failed to load.
    const { sourceId, tile } = event as Partial<Failure>;
    if (!tile) console.error(event.error);
    if (!sourceId) return;
    failures.push({ sourceId, tile });
    failed$.next();
  });
  map.on('idle', () => {
    if (!failures.length) delay = FIRST_DELAY;
  });

  const pause = () =>
    merge(
      timer(delay).pipe(
        // In the background, wait until the app is used again.
        filter(() => !document.hidden),
        tap(() => (delay = Math.min(2 * delay, MAX_DELAY))),
      ),
      resumedOrOnline$.pipe(tap(() => (delay = FIRST_DELAY))),
    ).pipe(take(1));
  failed$.pipe(exhaustMap(pause)).subscribe(() => {
    for (const { sourceId, tile } of failures.splice(0)) {
      // The renderer then requests the tile again if it still needs it. With `refreshTiles`, it would also reload
      // the tile that it draws in place of the missing one, and would lose both if that fails.
      if (tile) map.style?.tileManagers[sourceId]?._removeTile(tile.tileID.key);
      else void map.getSource<VectorTileSource>(sourceId)?.load();
    }
    map._update();
  });
}
