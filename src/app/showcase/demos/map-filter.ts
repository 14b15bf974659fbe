import { Component, inject } from '@angular/core';

import { MobilityTypeFilterService } from '../../backend/map-filter/mobility-type-filter.service';
import { ZenMode } from '../../core/home-mode/zen-mode';
import { DialogService } from '../../dialogs/dialog.service';
import { openMobilityFilter } from '../../home/filter/open-mobility-filter';
import { TitleBar } from '../title-bar';

@Component({
  imports: [TitleBar],
  template: `
    <app-title-bar>Map filter</app-title-bar>
    <p class="buttons">
      <button type="button" class="button outline" (click)="open('HOME')">Alles</button>
      <button type="button" class="button outline" (click)="open('SCOOTER')">Scooter</button>
    </p>
  `,
  host: { class: 'page' },
})
export default class MapFilterDemo {
  private readonly dialogs = inject(DialogService);
  private readonly filters = inject(MobilityTypeFilterService);

  protected open(zenMode: ZenMode): void {
    this.filters
      .getFilter$()
      .subscribe((mobilityFilter) => openMobilityFilter(this.dialogs, { mobilityFilter, zenMode }));
  }
}
