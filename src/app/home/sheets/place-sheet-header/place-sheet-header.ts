import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
} from '@angular/core';

import type { Place } from '../../../backend/places/place';
import { AppConfig } from '../../../core/config/app-config';
import type { Position } from '../../../core/position/map.service';
import { PublicTransportStationHeaderComponent } from '../../../departures/stop-header/stop-header';
import { SharingStationHeaderComponent } from '../sharing-station-header/sharing-station-header';

const WITH_HEIGHT = ['BIKE_SHARING_STATION', 'CAR_SHARING_STATION'];

/** The head of a place's sheet, by the kind of the place. */
@Component({
  selector: 'app-place-bottom-sheet-header',
  imports: [PublicTransportStationHeaderComponent, SharingStationHeaderComponent],
  template: `
    @if (isStop()) {
      <app-public-transport-station-header
        [focusMode]="true"
        [isBottomSheetOnFullscreen]="isBottomSheetOnFullscreen()"
        [place]="place()"
        [userPosition]="userPosition()"
        (backButtonClicked)="backButtonClicked.emit()"
        (dataLoaded)="dataLoadedHandler()"
      />
    } @else {
      <app-sharing-station-header
        [focusMode]="true"
        [heightCalculated]="gotProperHeight()"
        [isBottomSheetOnFullscreen]="isBottomSheetOnFullscreen()"
        [station]="place()"
        (backButtonClicked)="backButtonClicked.emit()"
        (dataLoaded)="dataLoadedHandler()"
      />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    /* The hairline below goes from edge to edge. */
    app-public-transport-station-header,
    app-sharing-station-header {
      margin-inline: calc(-1 * var(--side));
      padding-inline: var(--side);
    }
  `,
})
export class PlaceBottomSheetHeaderComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly injector = inject(Injector);

  readonly place = input.required<Place>();
  readonly isBottomSheetOnFullscreen = input(false);
  readonly userPosition = input<Position | null>();
  readonly backButtonClicked = output<void>();
  /** Pixels, of a sharing station and once. */
  readonly calculatedHeightEmitter = output<number>();
  readonly dataLoaded = output<void>();

  protected readonly gotProperHeight = signal(false);
  protected readonly isStop = computed(() =>
    AppConfig.PUBLIC_TRANSPORT_PLACE_TYPES.includes(this.place().placeType),
  );

  protected dataLoadedHandler(): void {
    // What has just loaded counts for the height, too.
    afterNextRender(
      () => {
        const height = this.host.nativeElement.offsetHeight;
        if (height && !this.gotProperHeight() && WITH_HEIGHT.includes(this.place().placeType)) {
          this.gotProperHeight.set(true);
          this.calculatedHeightEmitter.emit(height);
        }
        this.dataLoaded.emit();
      },
      { injector: this.injector },
    );
  }
}
