import { Injectable, signal } from '@angular/core';
import type { Map, Tile } from 'maplibre-gl';

import { AppConfig } from '../core/config/app-config';

const TILE_RETRY_PAUSE = 5_000;

/**
 * The home map, made once and kept alive between visits: a screen borrows its element and gives it
 * back, and finds camera and content as they were left.
 */
@Injectable({ providedIn: 'root' })
export class LivingMapService {
  private readonly element = document.createElement('div');
  private readonly current = signal<'loading' | 'ready' | 'failed'>('loading');
  private map: Promise<Map> | null = null;

  readonly state = this.current.asReadonly();

  constructor() {
    this.element.style.cssText = 'position:absolute;inset:0';
  }

  attachTo(stage: HTMLElement): void {
    stage.append(this.element);
    this.start();
  }

  detach(): void {
    this.element.remove();
  }

  /** Begins to load the map, or tries again after a failure. */
  start(): void {
    if (this.map) return;
    this.current.set('loading');
    this.map = this.create();
    this.map.then(
      () => this.current.set('ready'),
      (error: unknown) => {
        console.error('map not loaded', error);
        this.map = null;
        this.current.set('failed');
      },
    );
  }

  private async create(): Promise<Map> {
    const { createMap } = await import('./map-engine');
    const map = createMap({
      container: this.element,
      style: AppConfig.CV_MAPBOX_STYLE_URL,
      center: [AppConfig.DEFAULT_MAP_CENTER_LONGITUDE, AppConfig.DEFAULT_MAP_CENTER_LATITUDE],
      zoom: AppConfig.DEFAULT_MAP_CENTER_ZOOM,
      minZoom: AppConfig.MAP_MIN_ZOOM,
      maxZoom: AppConfig.MAP_MAX_ZOOM,
      attributionControl: false,
      dragRotate: false,
      // Off the screen the element has no size: the map must not follow it there.
      trackResize: false,
    });
    new ResizeObserver(([{ contentRect }]) => {
      if (contentRect.width && contentRect.height) map.resize();
    }).observe(this.element);
    void map.once('idle').then(() => performance.mark('pendo:map-rest'));
    await new Promise<unknown>((resolve, reject) => {
      void map.once('style.load').then(resolve);
      void map.once('error').then(({ error }) => reject(new Error('no style', { cause: error })));
    }).catch((error: unknown) => {
      map.remove();
      throw error;
    });
    map.on('error', (event) => {
      // What a source adds to the event when a tile did not come
      const { sourceId, tile } = event as { sourceId?: string; tile?: Tile };
      if (!sourceId || !tile) return console.error(event.error);
      // Left alone, it would stay a hole until somebody moves the map.
      setTimeout(() => map.refreshTiles(sourceId, [tile.tileID.canonical]), TILE_RETRY_PAUSE);
    });
    return map;
  }
}
