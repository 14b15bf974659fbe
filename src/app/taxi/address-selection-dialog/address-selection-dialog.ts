import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import type { Place } from '../../backend/places/place';
import { AppConfig } from '../../core/config/app-config';
import { FrontendConfigService } from '../../core/config/frontend-config.service';
import { PlaceSelectComponent } from '../../places/place-select/place-select';
import { taxiLocation } from '../state/taxi-order';
import type {
  TaxiAddressSelection,
  TaxiAddressSelectionData,
} from './open-address-selection-dialog';

/** Where a taxi comes to, or drives to: of a street it wants to know the house. */
@Component({
  selector: 'app-taxi-address-selection-dialog',
  imports: [PlaceSelectComponent],
  template: `
    <app-place-select
      [selectOpened]="true"
      [searchPlaceholder]="data.title"
      [isConnectionSearch]="false"
      [hideMap]="true"
      [hideNearby]="true"
      [showResultJourneyButton]="false"
      [streetNumberRequired]="true"
      [placeSelectCategorySettings]="categories()"
      (placeSelected)="selectPlace($event)"
      (connectionSelected)="selectConnection($event)"
      (selectClosed)="dialog.close()"
    />
  `,
  styles: `
    :host {
      --menu-width: 0px; // it has the whole screen
    }
  `,
  host: { class: 'full-screen-dialog' },
})
export class TaxiAddressSelectionDialogComponent {
  protected readonly data = inject<TaxiAddressSelectionData>(DIALOG_DATA);
  protected readonly dialog = inject<DialogRef<TaxiAddressSelection>>(DialogRef);

  private readonly provider = toSignal(
    inject(FrontendConfigService).getConfigValueByKey$('SEARCH_QUERY_PARAM_PROVIDER_TAXI'),
  );
  protected readonly categories = computed(() => {
    const searchProvider = this.provider();
    return AppConfig.PLACE_SELECT_CATEGORY_SETTINGS.map((category) => ({
      ...category,
      ...(category.textKey === 'PLACE_SELECT_CATEGORY_ADDRESS' && { searchIntent: 'TAXI' }),
      ...(searchProvider && category.placeTypes.includes('ADDRESS') && { searchProvider }),
    }));
  });

  protected selectPlace(place: Place): void {
    const location = taxiLocation(place);
    const isStart = this.data.type === 'startLocation';
    this.dialog.close({ start: isStart ? location : null, end: isStart ? null : location });
  }

  protected selectConnection([start, end]: readonly [Place, Place]): void {
    this.dialog.close({ start: taxiLocation(start), end: taxiLocation(end) });
  }
}
