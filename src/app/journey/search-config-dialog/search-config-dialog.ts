import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject, signal } from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';
import type { JourneySearchConfigDialogData } from './open-search-config-dialog';

@Component({
  selector: 'app-journey-search-config-dialog',
  imports: [TextPipe],
  template: `
    <h2 id="journey-search-config-dialog-title" class="dialog-title" tabindex="-1">
      {{ 'JOURNEY_SEARCH_CONFIG_TITLE' | text: 'Erweiterte Sucheinstellungen' }}
    </h2>
    <label class="accessible">
      <input
        #accessible
        type="checkbox"
        class="checkbox"
        [checked]="data().isAccessible"
        (change)="isAccessibleChange(accessible.checked)"
      />
      {{ 'JOURNEY_SEARCH_CONFIG_ACCESSIBILITY' | text: 'Rollstuhltauglich' }}
    </label>
    <label for="stay">
      {{ 'JOURNEY_SEARCH_CONFIG_CAR_STAY' | text: 'Aufenthaltsdauer in Minuten (nur Carsharing)' }}
    </label>
    <!-- The number below is updated at the end of a drag. -->
    <input
      #stay
      id="stay"
      type="range"
      min="0"
      max="360"
      step="15"
      [value]="data().lengthOfStay"
      (change)="lengthOfStayChanged(stay.valueAsNumber)"
    />
    <output for="stay">{{ data().lengthOfStay }}</output>
    <div class="dialog-actions">
      <button type="button" class="button" (click)="dialog.close()">
        {{ 'JOURNEY_SEARCH_CONFIG_BUTTON_ABORT' | text: 'Abbrechen' }}
      </button>
      <button type="button" class="button primary" (click)="submit()">
        {{ 'JOURNEY_SEARCH_CONFIG_BUTTON_CONFIRM' | text: 'Ok' }}
      </button>
    </div>
  `,
  styles: `
    .accessible {
      display: flex;
      align-items: center;
      gap: 12px;
      min-block-size: 52px;
      margin-block-end: 8px;
    }
    input[type='range'] {
      inline-size: 100%;
      block-size: 48px;
      margin: 0;
      accent-color: var(--ink);
    }
    output {
      font: 700 var(--text-name) var(--face);
    }
  `,
})
export class JourneySearchConfigDialogComponent {
  protected readonly dialog = inject<DialogRef<JourneySearchConfigDialogData>>(DialogRef);
  protected readonly data = signal(inject<JourneySearchConfigDialogData>(DIALOG_DATA));

  protected isAccessibleChange(isAccessible: boolean): void {
    this.data.update((data) => ({ ...data, isAccessible }));
  }

  protected lengthOfStayChanged(lengthOfStay: number): void {
    this.data.update((data) => ({ ...data, lengthOfStay }));
  }

  protected submit(): void {
    this.dialog.close(this.data());
  }
}
