import { Injectable } from '@angular/core';
import { Observable, shareReplay } from 'rxjs';

import type { Position } from '../../core/position/map.service';

/** Where the device is, while somebody wants to know. */
@Injectable({ providedIn: 'root' })
export class UserPositionService {
  readonly position$ = new Observable<Position>((subscriber) => {
    const watch = navigator.geolocation?.watchPosition(
      ({ coords }) => subscriber.next({ lat: coords.latitude, lng: coords.longitude }),
      () => undefined, // refused or not known: it may come later
      { enableHighAccuracy: true },
    );
    return () => navigator.geolocation?.clearWatch(watch);
  }).pipe(shareReplay({ bufferSize: 1, refCount: true }));
}
