import { Component, ElementRef, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import infoIcon from '@material-symbols/svg-400/outlined/info.svg';
import { filter, merge, skip, switchMap, takeUntil, tap, timer } from 'rxjs';

import { SanitizePipe } from '../../core/formats/sanitize.pipe';
import { TextPipe } from '../../core/text/text.pipe';
import { SECOND } from '../../core/time/durations';
import { Icon } from '../../ui-kit/icon/icon';
import type { MapboxMap } from '../engine/mapbox-map';

/** How long the credits of a new map stay open. */
const SHOWN_TIME = 5 * SECOND;

/** Maps whose credits have been shown. The home map is kept between visits. */
const mapsWithShownCredits = new WeakSet<MapboxMap>();

/** Names the sources of a map, as their licences require. Folds into a button that shows them again. */
@Component({
  selector: 'app-map-credits',
  imports: [Icon, SanitizePipe, TextPipe],
  template: `
    @if (credits().length) {
      <div class="box">
        <button
          type="button"
          [attr.aria-label]="'MAP_SOURCES' | text: 'Quellen der Karte'"
          [attr.aria-expanded]="isOpen()"
          (click)="isOpen.set(!isOpen())"
        >
          <app-icon [svg]="infoIcon" />
        </button>
        @if (isOpen()) {
          <div class="text">
            @for (credit of credits(); track credit) {
              <div [innerHTML]="credit | sanitize"></div>
            }
          </div>
        }
      </div>
    }
  `,
  styleUrl: './map-credits.scss',
})
export class MapCredits {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly map = input.required<MapboxMap>();

  protected readonly credits = toSignal(
    toObservable(this.map).pipe(switchMap((map) => map.credits$())),
    { initialValue: [] },
  );
  protected readonly isOpen = signal(false);
  protected readonly infoIcon = infoIcon;

  constructor() {
    const closed$ = toObservable(this.isOpen).pipe(
      skip(1),
      filter((isOpen) => !isOpen),
    );
    const firstTimeOver$ = toObservable(this.credits).pipe(
      filter(({ length }) => length > 0 && !mapsWithShownCredits.has(this.map())),
      tap(() => {
        mapsWithShownCredits.add(this.map());
        this.isOpen.set(true);
      }),
      switchMap(() => timer(SHOWN_TIME).pipe(takeUntil(closed$))),
    );
    const moved$ = toObservable(this.map).pipe(switchMap((map) => map.onUserMove$()));
    merge(firstTimeOver$, moved$)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        // Keep a link that has the keyboard focus.
        if (!this.element.querySelector(':focus-visible')) this.isOpen.set(false);
      });
  }
}
