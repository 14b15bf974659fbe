import { Component, signal } from '@angular/core';

import { CardGhostsComponent } from '../../ui-kit/ghosts/card-ghosts';
import { RowGhostsComponent } from '../../ui-kit/ghosts/row-ghosts';
import { LoadFailedComponent } from '../../ui-kit/load-failed/load-failed';
import { ProgressComponent } from '../../ui-kit/progress/progress';
import { TitleBar } from '../title-bar';

@Component({
  imports: [
    CardGhostsComponent,
    LoadFailedComponent,
    ProgressComponent,
    RowGhostsComponent,
    TitleBar,
  ],
  template: `
    <app-title-bar>Loading</app-title-bar>
    @if (isLoading()) {
      <app-progress />
      <app-row-ghosts />
      <hr class="band" />
      <app-card-ghosts />
    } @else {
      <app-load-failed
        text="Deine Buchungen konnten nicht geladen werden."
        (retry)="isLoading.set(true)"
      />
    }
  `,
  host: { class: 'page' },
})
export default class LoadingDemo {
  protected readonly isLoading = signal(false);
}
