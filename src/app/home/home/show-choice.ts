import { afterRenderEffect, computed, Signal, untracked } from '@angular/core';

import type { MapboxMapComponent } from '../../map/mapbox-map/mapbox-map';
import type { BottomSheetComponent } from '../../ui-kit/bottom-sheet/bottom-sheet';
import { offsetAboveSheet } from '../state/home-modes';
import type { HomeSelection } from '../state/home-selection';

/** Begins the sheet anew for each thing that is chosen, and moves the map so that it is seen above. */
export function showChoice(
  selection: HomeSelection,
  sheet: Signal<BottomSheetComponent>,
  map: Signal<MapboxMapComponent>,
): void {
  const choice = computed(() => {
    const [place, vehicle] = [selection.place(), selection.vehicle()];
    if (vehicle) return `${vehicle.providerName} ${vehicle.id}`;
    return (
      place && String(place.id ?? place.sourceSystemId ?? `${place.latitude} ${place.longitude}`)
    );
  });
  let laidFor: { readonly choice: string | null; readonly highest: number } | undefined;

  afterRenderEffect(() => {
    const chosen = choice();
    // As the sheet knows it: before that it would take a height of its own.
    const highest = sheet().maxHeight();
    if (!highest) return;
    untracked(() => {
      lay(chosen, highest);
      look(chosen);
    });
  });

  /** Also when the phone is turned. */
  function lay(chosen: string | null, highest: number): void {
    const former = laidFor;
    if (chosen === former?.choice && highest === former.highest) return;
    laidFor = { choice: chosen, highest };
    const isOpen =
      chosen === former?.choice
        ? sheet().isCurrentlyOnFullscreen()
        : !chosen && selection.isKeptOpen;
    sheet().beginAnew(isOpen, !!former);
  }

  /** Once for each choice: who comes back to the screen finds the map as it was. */
  function look(chosen: string | null): void {
    if (chosen === selection.seen) return;
    selection.seen = chosen;
    const [place, vehicle] = [selection.place(), selection.vehicle()];
    const offset = offsetAboveSheet(sheet().standardHeight(), place?.otherMobilityTypes?.length);
    if (vehicle) map().focusOnVehicle(vehicle, offset);
    else if (place) map().focusOnPlace(place, offset);
  }
}
