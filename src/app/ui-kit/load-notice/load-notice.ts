import { Component, computed, input } from '@angular/core';

import { OwnLoad } from '../../core/load/own-load';
import { TextPipe } from '../../core/text/text.pipe';
import { ProgressComponent } from '../progress/progress';

/** Stands where a page's content will be: while it loads, and with a way on when it can't be had. */
@Component({
  selector: 'app-load-notice',
  imports: [ProgressComponent, TextPipe],
  template: `
    @if (state() === 'loading') {
      <app-progress />
    } @else if (state() === 'failed') {
      <p class="empty">{{ failedText() }}</p>
      <button type="button" class="button outline" (click)="load().retry()">
        {{ 'LOAD_RETRY' | text: 'Erneut versuchen' }}
      </button>
    }
  `,
})
export class LoadNoticeComponent {
  readonly load = input.required<OwnLoad<unknown>>();
  readonly failedText = input.required<string>();
  protected readonly state = computed(() => this.load().state().state);
}
