import { effect, inject, Signal } from '@angular/core';

import type { MapboxMap } from './engine/mapbox-map';
import { rideFeatures, shadeFeatures } from './overlays';
import { MapboxMapService } from './state/mapbox-map.service';

/** Draws what other screens want to see on the map while it is about on-demand buses. */
export function drawOnDemand(map: Signal<MapboxMap | null>, isOnDemand: Signal<boolean>): void {
  const wishes = inject(MapboxMapService);
  const wanted = <T>(wish: Signal<T>, none: T) => (isOnDemand() ? wish() : none);
  effect(() => map()?.setSourceData('on-demand', shadeFeatures(wanted(wishes.serviceArea, null))));
  effect(() => map()?.setSourceData('on-demand-journey', rideFeatures(wanted(wishes.ride, {}))));
  effect(() => map()?.showVehicle(wanted(wishes.vehicle, null)));
  effect(() => {
    const focus = wanted(wishes.focus, null);
    if (!focus || !map()) return;
    map()!.setView(focus);
    wishes.focus.set(null);
  });
}
