import { afterEveryRender, Component, ElementRef, inject } from '@angular/core';

import { NavService } from '../core/nav/nav.service';

/** Short for a page that wants only its name and the way back in the toolbar: its words go there. */
@Component({
  selector: 'app-title-bar',
  template: '<ng-content />',
  host: { hidden: '' },
})
export class TitleBar {
  constructor() {
    const nav = inject(NavService);
    const words = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    nav.setShowBackButton(true);
    afterEveryRender(() => {
      const title = words.textContent.trim();
      if (title !== nav.page().pageTitle.title) nav.setPageTitle(title);
    });
  }
}
