import { Location } from '@angular/common';
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import backIcon from '@material-symbols/svg-400/outlined/arrow_back.svg';

import { TextPipe } from '../../core/text/text.pipe';
import { Icon } from '../icon/icon';

/** The name of a page below another one, and the way back to that. */
@Component({
  selector: 'app-title-bar',
  imports: [Icon, TextPipe],
  template: `
    <button type="button" [attr.aria-label]="'TITLE_BAR_BACK' | text: 'Zurück'" (click)="back()">
      <app-icon [svg]="backIcon" />
    </button>
    <h1 tabindex="-1"><ng-content /></h1>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      min-block-size: 56px;
      margin-inline: -16px;
      border-block-end: 1px solid var(--hairline);
    }
    button {
      display: grid;
      flex: none;
      place-items: center;
      inline-size: 56px;
      min-block-size: 48px;
      background: none;
      border: 0;
      cursor: pointer;
    }
    h1 {
      min-inline-size: 0;
      margin: 0;
      padding: 8px 16px 8px 0;
      font: 600 var(--text-name) var(--face);
      overflow-wrap: anywhere;
    }
  `,
})
export class TitleBar {
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  protected readonly backIcon = backIcon;

  protected back(): void {
    const { navigationId = 1 } = (this.location.getState() ?? {}) as { navigationId?: number };
    // Somebody who came by a link has nowhere to go back to.
    if (navigationId > 1) this.location.back();
    else void this.router.navigateByUrl('/home');
  }
}
