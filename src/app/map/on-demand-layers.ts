import { effect, inject, Signal } from '@angular/core';

import type { MapboxMap } from './engine/mapbox-map';
import { rideFeatures, shadeFeatures } from './overlays';
import { MapboxMapService } from './state/mapbox-map.service';

/** Draws what other screens want to see on the home map. */
export function drawOnDemand(map: Signal<MapboxMap | null>): void {
  const wishes = inject(MapboxMapService);
  effect(() => map()?.setSourceData('on-demand', shadeFeatures(wishes.serviceArea())));
  effect(() => map()?.setSourceData('on-demand-journey', rideFeatures(wishes.ride())));
  effect(() => map()?.showVehicle(wishes.vehicle()));
  effect(() => {
    const focus = wishes.focus();
    if (!focus || !map()) return;
    map()!.setView(focus);
    wishes.focus.set(null);
  });
}
