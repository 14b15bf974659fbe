import type { Signal } from '@angular/core';

import type { Place } from '../../backend/places/place';
import type { FreeFloatingVehicle } from '../../backend/vehicles/free-floating-vehicle';
import type { DialogReference } from '../../core/dialog/dialogs';
import type { DialogService } from '../../dialogs/dialog.service';

export interface MapListEntry {
  readonly name: string;
  /** "BUS_STOP", "SCOOTER" and so on. */
  readonly kind: string;
  /** Vehicles to take, or free spaces of a car park; 0 where there are none or nobody knows. */
  readonly count: number;
  /** Metres from the passenger; null while nobody knows where he is. */
  readonly distance: number | null;
  readonly place?: Place;
  readonly vehicle?: FreeFloatingVehicle;
}

export interface MapListData {
  readonly state: 'loading' | 'answer' | 'failed';
  readonly places: readonly MapListEntry[];
  readonly vehicles: readonly MapListEntry[];
}

export function openMapList(
  dialogs: DialogService,
  list: Signal<MapListData>,
): DialogReference<MapListEntry> | null {
  return dialogs.open('map-list', { data: { list }, disableClose: false }, () =>
    import('./map-list').then((m) => m.MapListComponent),
  );
}
