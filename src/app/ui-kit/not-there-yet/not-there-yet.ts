import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';

import { TextPipe } from '../../core/text/text.pipe';

/** Stands where a page will be: says so, and shows a way on. */
@Component({
  selector: 'app-not-there-yet',
  imports: [RouterLink, TextPipe],
  template: `
    <h1 class="page-title" tabindex="-1">{{ title }}</h1>
    <p class="empty">{{ 'PAGE_NOT_THERE_YET' | text: 'Diese Seite gibt es noch nicht.' }}</p>
    <a class="link" routerLink="/home">{{ 'PAGE_NOT_THERE_YET_HOME' | text: 'Zur Karte' }}</a>
  `,
  host: { class: 'page' },
})
export default class NotThereYet {
  protected readonly title = inject(ActivatedRoute).snapshot.title;
}
