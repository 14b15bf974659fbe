import { Component, signal } from '@angular/core';

import { LoadFailedComponent } from '../../ui-kit/load-failed/load-failed';
import { ProgressComponent } from '../../ui-kit/progress/progress';
import { CardSkeletonsComponent } from '../../ui-kit/skeletons/card-skeletons';
import { RowSkeletonsComponent } from '../../ui-kit/skeletons/row-skeletons';
import { TitleBar } from '../title-bar';

@Component({
  imports: [
    CardSkeletonsComponent,
    LoadFailedComponent,
    ProgressComponent,
    RowSkeletonsComponent,
    TitleBar,
  ],
  template: `
    <app-title-bar>Loading</app-title-bar>
    @if (isLoading()) {
      <app-progress />
      <app-row-skeletons />
      <hr class="band" />
      <app-card-skeletons />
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
