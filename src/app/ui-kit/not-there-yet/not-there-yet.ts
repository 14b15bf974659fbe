import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

import { NavService } from '../../core/nav/nav.service';
import { TextPipe } from '../../core/text/text.pipe';

/** Stands where a page will be, and says so. */
@Component({
  selector: 'app-not-there-yet',
  imports: [TextPipe],
  template: `
    <p class="empty">{{ 'PAGE_NOT_THERE_YET' | text: 'Diese Seite gibt es noch nicht.' }}</p>
  `,
  host: { class: 'page' },
})
export default class NotThereYet {
  constructor() {
    const nav = inject(NavService);
    nav.setPageTitle(inject(ActivatedRoute).snapshot.title ?? '');
    nav.setShowBackButton(true);
  }
}
