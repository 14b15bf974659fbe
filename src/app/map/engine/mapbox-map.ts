import type { Feature } from 'geojson';
import type {
  GeoJSONSource,
  MapEventType,
  PaddingOptions,
  PointLike,
  StyleSpecification,
  Tile,
} from 'maplibre-gl';
import { filter, map, Observable } from 'rxjs';

import type { Position } from '../../core/position/map.service';
import type { Bounds, MapFocus } from '../state/area';
import type { OnDemandVehicle } from '../state/mapbox-map.service';
import { imageOf, isTappable, MAP_LAYERS, MapSourceId } from './layers';
import { AttributionControl, Map, Marker, Popup } from './map-engine';
import { drawMarkerImages, onDemandVehicleMarker } from '../markers/marker-images';
import { userMarker, vehicleMarker } from './page-markers';

export interface MapboxMapOptions extends Position {
  readonly container: HTMLElement;
  readonly style: StyleSpecification;
  readonly zoom: number;
  readonly minZoom: number;
  readonly maxZoom: number;
  /** What a screen reader calls it. */
  readonly title: string;
}

/** Something drawn that was tapped. */
export interface MapHit {
  readonly source: string;
  readonly properties: Readonly<Record<string, unknown>>;
}

export interface MapTap {
  readonly at: Position;
  /** All that lies there, the topmost first. */
  readonly hits: readonly MapHit[];
}

const TILE_RETRY_PAUSE = 5_000;
const LONGEST_WAIT_FOR_TILES = 2_000;
/** Pixels around a tap that count, too: markers are smaller than fingers. */
const TAP_MARGIN = 8;

const CROWDED: readonly MapSourceId[] = ['places', 'vehicles'];

/** One map on the page, and what the app draws on it. Nothing else talks to the renderer. */
export class MapboxMap {
  private readonly map: Map;
  private readonly popup = new Popup({ maxWidth: '300px' });
  private readonly user = userMarker();
  private vehicle: Marker | null = null;
  private readonly waiting = new Set<MapSourceId>();
  private readonly firstPicture: Promise<unknown>;
  private readonly images = new globalThis.Map<string, Promise<void>>();
  private readonly missingImages: string[] = [];
  private drawing: Promise<void> | null = null;
  private readonly drawn: Partial<Record<MapSourceId, readonly Feature[]>> = {};

  /** A map that can be drawn on. */
  static async create(options: MapboxMapOptions): Promise<MapboxMap> {
    const created = new MapboxMap(options);
    await created.map.once('style.load');
    return created;
  }

  private constructor({ title, lat, lng, ...options }: MapboxMapOptions) {
    this.map = new Map({
      ...options,
      center: [lng, lat],
      attributionControl: false,
      maxPitch: 0,
      locale: { 'Map.Title': title },
      trackResize: false,
    });
    this.map.addControl(new AttributionControl({ compact: true }), 'top-right');
    this.map.setMissingStyleImageResolver((name) => this.addImage(name));
    this.followSize(options.container);
    this.askAgainForTiles();
    const patience = new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT_FOR_TILES));
    this.firstPicture = Promise.race([this.map.once('load'), patience]);
    void this.map.once('load').then(() => performance.mark('pendo:map-picture'));
    this.map.on('idle', () => {
      // Only the last one: until then there was still something to draw.
      performance.clearMarks('pendo:map-rest');
      performance.mark('pendo:map-rest');
    });
  }

  destroy(): void {
    this.map.remove();
  }

  /** Emits each time when the map has come to rest. */
  onMoveEnd$(): Observable<unknown> {
    return this.on$('moveend');
  }

  /** Emits when everything is drawn. */
  onIdle$(): Observable<unknown> {
    return this.on$('idle');
  }

  /** Emits when somebody moves the map by hand. */
  onUserMove$(): Observable<unknown> {
    return this.on$('movestart').pipe(filter(({ originalEvent }) => !!originalEvent));
  }

  onRotate$(): Observable<unknown> {
    return this.on$('rotate');
  }

  onTap$(): Observable<MapTap> {
    return this.on$('click').pipe(
      map(({ point: { x, y }, lngLat }) => {
        const exact = this.hits([x, y]);
        const near = [
          [x - TAP_MARGIN, y - TAP_MARGIN],
          [x + TAP_MARGIN, y + TAP_MARGIN],
        ] as [PointLike, PointLike];
        return { at: lngLat, hits: exact.length ? exact : this.hits(near) };
      }),
    );
  }

  /** Replaces all that the source shows. */
  setSourceData(id: MapSourceId, features: readonly Feature[]): void {
    if (this.drawn[id] === features) return;
    this.drawn[id] = features;
    if (!CROWDED.includes(id)) this.draw(id);
    else if (!this.waiting.has(id)) void this.drawWhenCalm(id);
  }

  /** The passenger; null takes him off the map. */
  showUser(position: Position | null): void {
    if (position) this.user.setLngLat(position).addTo(this.map);
    else this.user.remove();
  }

  showVehicle(vehicle: OnDemandVehicle | null): void {
    this.vehicle?.remove();
    if (!vehicle) return;
    const { location, provider } = vehicle;
    this.vehicle = vehicleMarker(`big:${onDemandVehicleMarker(provider)}`)
      .setLngLat(location)
      .addTo(this.map);
  }

  showPopup({ lat, lng }: Position, content: Node, yOffset = 0): void {
    this.popup.setLngLat([lng, lat]).setDOMContent(content).setOffset(-yOffset).addTo(this.map);
  }

  getBounds(): Bounds {
    const bounds = this.map.getBounds();
    return { northWest: bounds.getNorthWest(), southEast: bounds.getSouthEast() };
  }

  getZoom(): number {
    return this.map.getZoom();
  }

  getMaxZoom(): number {
    return this.map.getMaxZoom();
  }

  getBearing(): number {
    return this.map.getBearing();
  }

  isMoving(): boolean {
    return this.map.isMoving();
  }

  /** Beside a sheet that opens at the same time the map jumps: two things sliding make one dizzy. */
  setView({ lat, lng, zoom = this.getZoom(), offsetY }: MapFocus): void {
    const animate = offsetY === undefined;
    this.map.easeTo({ center: [lng, lat], zoom, animate, offset: [0, offsetY ?? 0] });
  }

  /** Shows all positions, with some room around them. */
  fitBounds(positions: readonly Position[], padding: PaddingOptions): void {
    const [lats, lngs] = [positions.map(({ lat }) => lat), positions.map(({ lng }) => lng)];
    this.map.fitBounds(
      [Math.min(...lngs), Math.min(...lats), Math.max(...lngs), Math.max(...lats)],
      { padding },
    );
  }

  zoomBy(levels: number): void {
    this.map.zoomTo(this.getZoom() + levels);
  }

  faceNorth(): void {
    this.map.resetNorth();
  }

  /** Many markers cost frames: nobody misses those after the first picture, between two moves. */
  private async drawWhenCalm(id: MapSourceId): Promise<void> {
    this.waiting.add(id);
    await this.firstPicture;
    while (this.map.isMoving()) await this.map.once('moveend');
    this.waiting.delete(id);
    this.draw(id);
  }

  private draw(id: MapSourceId): void {
    const features = this.drawn[id] as Feature[];
    // At once for all: the renderer would ask for them piece by piece.
    const zoom = this.getZoom();
    if (CROWDED.includes(id)) features.forEach((one) => void this.addImage(imageOf(one, zoom)));
    const source = this.map.getSource<GeoJSONSource>(id);
    if (source) void source.setData({ type: 'FeatureCollection', features });
    else if (features.length) this.addSource(id, features);
  }

  private on$<Type extends keyof MapEventType>(type: Type): Observable<MapEventType[Type]> {
    return new Observable((subscriber) => {
      const listening = this.map.on(type, (event) => subscriber.next(event));
      return () => listening.unsubscribe();
    });
  }

  private hits(at: PointLike | [PointLike, PointLike]): MapHit[] {
    const layers = this.map.getLayersOrder().filter(isTappable);
    return this.map.queryRenderedFeatures(at, { layers });
  }

  private addSource(id: MapSourceId, features: Feature[]): void {
    this.map.addSource(id, { type: 'geojson', data: { type: 'FeatureCollection', features } });
    MAP_LAYERS.forEach((layer, index) => {
      if (layer.source !== id) return;
      const above = MAP_LAYERS.slice(index + 1).find((other) => this.map.getLayer(other.id));
      this.map.addLayer(layer, above?.id);
    });
  }

  /** All that are asked for in one go are drawn in one go. */
  private addImage(name: string): Promise<void> {
    const known = this.images.get(name);
    if (known) return known;
    this.missingImages.push(name);
    this.drawing ??= Promise.resolve().then(() => this.drawMissingImages());
    this.images.set(name, this.drawing);
    return this.drawing;
  }

  private async drawMissingImages(): Promise<void> {
    const names = this.missingImages.splice(0);
    this.drawing = null;
    const pixelRatio = Math.max(2, devicePixelRatio);
    const images = await drawMarkerImages(names, pixelRatio);
    names.forEach((name, index) => this.map.addImage(name, images[index], { pixelRatio }));
  }

  /** Off the screen the container has no size, and the map keeps its own. */
  private followSize(container: HTMLElement): void {
    const canvas = this.map.getCanvas();
    new ResizeObserver(([{ contentRect }]) => {
      const { width, height } = contentRect;
      const isNew = width !== canvas.clientWidth || height !== canvas.clientHeight;
      if (width && height && isNew) this.map.resize();
    }).observe(container);
  }

  /** A tile that did not come would stay a hole until somebody moves the map. */
  private askAgainForTiles(): void {
    this.map.on('error', (event) => {
      // What a source adds to the event when a tile did not come
      const { sourceId, tile } = event as { sourceId?: string; tile?: Tile };
      if (!sourceId || !tile) return console.error(event.error);
      setTimeout(() => this.map.refreshTiles(sourceId, [tile.tileID.canonical]), TILE_RETRY_PAUSE);
    });
  }
}
