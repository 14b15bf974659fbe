import { afterRenderEffect, computed, effect, inject, Signal, untracked } from '@angular/core';

import { AppConfig } from '../../core/config/app-config';
import type { ZenMode } from '../../core/home-mode/zen-mode';
import type { Position } from '../../core/position/map.service';
import { PositionService } from '../../core/position/position.service';
import type { MapboxMapComponent } from '../../map/mapbox-map/mapbox-map';
import type { ParkingSpot } from '../../map/state/mapbox-map.service';
import type { BottomSheetComponent } from '../../ui-kit/bottom-sheet/bottom-sheet';
import { offsetAboveSheet } from '../state/home-modes';
import type { HomeSelection } from '../state/home-selection';

/** Pixels of the map below the point that is looked at. */
const ROOM_BELOW = 30;
const PIN_HEIGHT = 60;
/** Milliseconds: by then all that a choice opens is there, and later the map is the passenger's. */
const TIME_TO_OPEN = 2_000;

/**
 * Begins the sheet anew for each thing that is chosen, and moves the map so that it is seen above. Who
 * needs a parking spot sees both the spot and himself.
 */
export function showChoice(
  selection: HomeSelection,
  sheet: Signal<BottomSheetComponent>,
  map: Signal<MapboxMapComponent | undefined>,
  mode: Signal<ZenMode>,
  parkingSpot: Signal<ParkingSpot | null>,
): void {
  const { choice } = selection;
  const positions = inject(PositionService);
  /** Some vehicles are chosen before it is known where they stand. */
  const isLocated = computed(
    () => !selection.vehicle() || !!selection.vehicle()!.latitude || !!parkingSpot(),
  );
  /** How far the mode's list was scrolled when something was chosen, for who comes back. */
  let list = { mode: mode(), scrolledBy: 0 };
  let laidFor:
    | { readonly choice: number | null; readonly highest: number; readonly mode: ZenMode }
    | undefined;
  /** How the map was last moved. */
  let last = { covered: Infinity, at: 0 };

  // Runs before the screen changes.
  effect(() => {
    const [chosen, current] = [choice(), mode()];
    if (!chosen && current !== list.mode) list = { mode: current, scrolledBy: 0 };
    if (chosen && laidFor && !laidFor.choice) list.scrolledBy = untracked(sheet).scrolledBy();
  });
  afterRenderEffect(() => {
    const [chosen, canBeSeen, current] = [choice(), !!map() && isLocated(), mode()];
    sheet().covered();
    parkingSpot();
    // Before the sheet knows its greatest height, it would begin with a wrong one.
    const highest = sheet().maxHeight();
    if (!highest) return;
    untracked(() => {
      lay(chosen, highest, current);
      if (canBeSeen) look(chosen);
    });
  });

  /** Begins the sheet anew for another choice, and when the phone was turned. */
  function lay(chosen: number | null, highest: number, current: ZenMode): void {
    const former = laidFor;
    // In the home mode the sheet may be folded, and some tenants have nothing in it.
    const leavesAll = former?.mode === 'HOME' && current !== 'HOME';
    const hidesAll = current === 'HOME' && former?.mode !== 'HOME' && !AppConfig.HAS_ZEN_HOME;
    const isSame = chosen === former?.choice && highest === former.highest;
    laidFor = { choice: chosen, highest, mode: current };
    if (isSame && !leavesAll && !hidesAll) return;
    const isOpen =
      chosen === former?.choice
        ? sheet().isCurrentlyOnFullscreen()
        : !chosen && selection.isKeptOpen;
    sheet().beginAnew(isOpen, !!former, chosen ? 0 : list.scrolledBy);
  }

  /** Once for each choice: who comes back to the screen finds the map as it was. */
  function look(chosen: number | null): void {
    const spot = parkingSpot();
    const isNewSpot = !!spot && spot !== selection.seenSpot;
    // The rider needs the map now. Only the sheet of a mode stays as he keeps it.
    if (isNewSpot && selection.vehicle()) sheet().setHeightToMaxOrMin(0);
    const covered = sheet().covered();
    if (chosen !== selection.seen || isNewSpot) last = { covered, at: Date.now() };
    else if (!isHiddenBy(covered)) return;
    last.covered = covered;
    selection.seen = chosen;
    selection.seenSpot = spot ?? selection.seenSpot;
    const [place, vehicle] = [selection.place(), selection.vehicle()];
    const offset =
      offsetAboveSheet(covered, place?.otherMobilityTypes?.length) + belowSearchBar(covered);
    if (spot && (vehicle || isNewSpot)) {
      map()!.fitToPlaces(located(positions.getLastPosition() ?? spot.from), located(spot), covered);
    } else if (vehicle) map()!.focusOnVehicle(vehicle, offset);
    else if (place) map()!.focusOnPlace(place, offset);
  }

  /** Where little of the map is left, its middle lies too near to the search bar for a pin. */
  function belowSearchBar(covered: number): number {
    const left = sheet().maxHeight()! - covered;
    return Math.max(0, Math.min(left - 8, PIN_HEIGHT) - left / 2);
  }

  /** On a low screen the sheet has grown over what was looked at: its content came a moment later. */
  function isHiddenBy(covered: number): boolean {
    // For a parking spot the sheet has been folded.
    const isAsLaid = sheet().isAsBegun() || !!parkingSpot();
    const isStillOpening = isAsLaid && Date.now() < last.at + TIME_TO_OPEN;
    return isStillOpening && covered > last.covered + ROOM_BELOW;
  }
}

const located = ({ lat, lng }: Position) => ({ latitude: lat, longitude: lng });
