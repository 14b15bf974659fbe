import { Component, signal } from '@angular/core';

import { DoughnutDiagramComponent } from '../../ui-kit/doughnut-diagram/doughnut-diagram';
import { TitleBar } from '../title-bar';

@Component({
  imports: [DoughnutDiagramComponent, TitleBar],
  template: `
    <app-title-bar>Doughnut</app-title-bar>
    <app-doughnut-diagram
      [usagePercentageByMobilityTypeMap]="costs"
      centerDescription="Gesamtkosten"
      centerValue="81,25 €"
      [isLegendClickable]="true"
      (legendIconClicked)="tapped.set($event)"
    />
    <p>{{ tapped() }}</p>
    <app-doughnut-diagram
      [usagePercentageByMobilityTypeMap]="distances"
      centerValue="1234.56 km*"
      [useSimpleMobilityNames]="true"
    />
    <app-doughnut-diagram
      [usagePercentageByMobilityTypeMap]="none"
      centerDescription="Gesamtkosten"
      centerValue="12.345,67 €"
    />
  `,
  styles: `
    app-doughnut-diagram {
      margin-block: 24px;
    }
  `,
  host: { class: 'page' },
})
export default class DoughnutDemo {
  protected readonly tapped = signal('');
  protected readonly costs = new Map([
    ['PUBLIC_TRANSPORT', 47.5],
    ['CAR_SHARING', 33.7],
    ['BIKE_SHARING', 11.7],
    ['SCOOTER', 7.1],
  ]);
  protected readonly distances = new Map([
    ['RAILWAY', 40],
    ['TANDRO', 20],
    ['INDIVIDUAL', 18],
    ['EV_CHARGING', 12],
    ['UNKNOWN', 9],
  ]);
  protected readonly none = new Map<string, number>();
}
