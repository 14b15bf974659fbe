import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

import { TextPipe } from '../../core/text/text.pipe';
import { TitleBar } from '../title-bar/title-bar';

/** Stands where a page will be, and says so. */
@Component({
  selector: 'app-not-there-yet',
  imports: [TextPipe, TitleBar],
  template: `
    <app-title-bar>{{ title }}</app-title-bar>
    <p class="empty">{{ 'PAGE_NOT_THERE_YET' | text: 'Diese Seite gibt es noch nicht.' }}</p>
  `,
  host: { class: 'page' },
})
export default class NotThereYet {
  protected readonly title = inject(ActivatedRoute).snapshot.title;
}
