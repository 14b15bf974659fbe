import { Component, input, output } from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';

/** Stands where something would be that can't be had now, and offers another try. */
@Component({
  selector: 'app-load-failed',
  imports: [TextPipe],
  template: `
    <p class="empty" role="alert">{{ text() }}</p>
    <button type="button" class="button outline" (click)="retry.emit()">
      {{ 'LOAD_RETRY' | text: 'Erneut versuchen' }}
    </button>
  `,
  styles: ':host { display: contents }',
})
export class LoadFailedComponent {
  readonly text = input.required<string>();
  readonly retry = output<void>();
}
