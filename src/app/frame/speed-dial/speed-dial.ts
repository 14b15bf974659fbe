import { Component, computed, ElementRef, inject, signal, viewChild } from '@angular/core';
import moreIcon from '@material-symbols/svg-400/outlined/more_vert.svg';

import { NavButton, NavService } from '../../core/nav/nav.service';
import { closeWithBack } from '../../core/overlays/open-overlays';
import { TextPipe } from '../../core/text/text.pipe';
import { Icon } from '../../ui-kit/icon/icon';
import { NavButtonComponent } from '../toolbar/nav-button';

/** The page's buttons where the toolbar has no room for all: most of them in a list that opens. */
@Component({
  selector: 'app-main-nav-speeddial',
  imports: [Icon, NavButtonComponent, TextPipe],
  template: `
    @for (button of inSight(); track $index) {
      <app-nav-button [button]="button" />
    }
    <details #list (toggle)="opened.set(list.open)">
      <summary
        #toggler
        class="icon-button"
        [attr.aria-label]="'MAIN_NAV_MORE_BUTTONS' | text: 'Weitere Aktionen'"
      >
        <app-icon [svg]="moreIcon" />
      </summary>
      <ul>
        @for (button of buttons(); track $index) {
          <li [style.animation-delay.ms]="40 * $index">
            <button type="button" [class.active]="button.active" (click)="callNavButton(button)">
              <app-icon [svg]="button.icon" />
              {{ button.title }}
            </button>
          </li>
        }
      </ul>
    </details>
  `,
  styleUrl: './speed-dial.scss',
  host: {
    '(keydown.escape)': 'hideItems()',
    '(document:click)': 'hideItemsBehind($event)',
    '(document:focusin)': 'hideItemsBehind($event)',
  },
})
export class MainNavSpeeddialComponent {
  private readonly nav = inject(NavService);
  private readonly list = viewChild.required<ElementRef<HTMLDetailsElement>>('list');
  private readonly toggler = viewChild.required<ElementRef<HTMLElement>>('toggler');

  protected readonly inSight = computed(() =>
    this.nav.page().navButtons.filter(({ alwaysShowIcon }) => alwaysShowIcon),
  );
  protected readonly buttons = computed(() =>
    this.nav.page().navButtons.filter(({ alwaysShowIcon }) => !alwaysShowIcon),
  );
  protected readonly opened = signal(false);
  protected readonly moreIcon = moreIcon;

  constructor() {
    closeWithBack(this.opened, () => this.hideItems());
  }

  protected callNavButton(button: NavButton): void {
    this.hideItems();
    button.callback();
  }

  protected hideItems(): void {
    const list = this.list().nativeElement;
    if (list.contains(document.activeElement)) this.toggler().nativeElement.focus();
    list.open = false;
  }

  protected hideItemsBehind({ target }: Event): void {
    const list = this.list().nativeElement;
    if (!list.contains(target as Node)) list.open = false;
  }
}
