import { Component, input, output } from '@angular/core';

import { LabeledSelectionListComponent } from '../../ui-kit/labeled-selection-list/labeled-selection-list';

const toListItems = (texts: readonly string[]) =>
  texts.map((label) => ({ id: label, label, clickable: true }));

@Component({
  selector: 'app-start-area-select',
  imports: [LabeledSelectionListComponent],
  template: `
    <app-labeled-selection-list
      [items]="startAreas()"
      (handleSelectItem)="startAreaSelected.emit($event.label)"
    />
  `,
})
export class StartAreaSelectComponent {
  readonly startAreas = input.required({ transform: toListItems });
  readonly startAreaSelected = output<string>();
}

@Component({
  selector: 'app-destination-area-select',
  imports: [LabeledSelectionListComponent],
  template: `
    <app-labeled-selection-list
      [items]="destinationAreas()"
      (handleSelectItem)="destinationAreaSelected.emit($event.label)"
    />
  `,
})
export class DestinationAreaSelectComponent {
  readonly destinationAreas = input.required({ transform: toListItems });
  readonly destinationAreaSelected = output<string>();
}

@Component({
  selector: 'app-ticket-start-select',
  imports: [LabeledSelectionListComponent],
  template: `
    <app-labeled-selection-list
      [items]="startTimes()"
      (handleSelectItem)="startSelected.emit($event.label)"
    />
  `,
})
export class TicketStartSelectComponent {
  readonly startTimes = input.required({ transform: toListItems });
  readonly startSelected = output<string>();
}
