import {
  afterNextRender,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  viewChild,
} from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';
import { LivingMapService } from '../../map/living-map.service';

/** The map of everything that moves. */
@Component({
  selector: 'app-home',
  imports: [TextPipe],
  template: `
    <h1 class="visually-hidden" tabindex="-1">{{ 'HOME_TITLE' | text: 'Karte' }}</h1>
    <div #stage class="stage"></div>
    @if (map.state() === 'failed') {
      <div class="failed" role="alert">
        <p>
          {{
            'HOME_MAP_FAILED'
              | text
                : 'Die Karte konnte nicht geladen werden. Prüfe Deine Internetverbindung und probiere es erneut.'
          }}
        </p>
        <button type="button" class="button outline" (click)="map.start()">
          {{ 'HOME_MAP_RETRY' | text: 'Erneut versuchen' }}
        </button>
      </div>
    }
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0 0 var(--tabs-height) var(--menu-width);
    }
    .stage {
      position: absolute;
      inset: 0;
      /* The map's own ground, so that nothing flashes when it comes. */
      background: #f3f2ec;
    }
    .failed {
      position: absolute;
      inset: auto 16px 16px;
      padding: 16px;
      background: var(--surface);
      border-radius: 8px;
      box-shadow: var(--floating);
    }
    p {
      margin: 0 0 12px;
    }
  `,
})
export default class HomeComponent {
  protected readonly map = inject(LivingMapService);
  private readonly stage = viewChild.required<ElementRef<HTMLElement>>('stage');

  constructor() {
    afterNextRender(() => this.map.attachTo(this.stage().nativeElement));
    inject(DestroyRef).onDestroy(() => this.map.detach());
  }
}
