import { Component, inject } from '@angular/core';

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

  protected open(zenMode: ZenMode): void {
    openMobilityFilter(this.dialogs, { zenMode });
  }
}
