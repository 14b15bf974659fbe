// The map's renderer, which comes as a file of its own (see tools/renderer.ts), and the only place that
// loads it. Everybody else uses what this exports, after `loadRenderer`.
import type * as Renderer from 'maplibre-gl';

import { textIsDrawn } from '../../core/start/first-map';

type Module = typeof Renderer & { readonly styleSheet: string };

export type Map = Renderer.Map;
export type Marker = Renderer.Marker;

export let AttributionControl: typeof Renderer.AttributionControl;
export let Map: typeof Renderer.Map;
export let Marker: typeof Renderer.Marker;
export let Popup: typeof Renderer.Popup;

let loaded: Promise<void> | null = null;

export function loadRenderer(): Promise<void> {
  return (loaded ??= load().catch((error: unknown) => {
    loaded = null; // no network
    throw error;
  }));
}

async function load(): Promise<void> {
  const file = new URL(`assets/map/${MAP_RENDERER}`, document.baseURI).href;
  // Fetched at once, but run only when nothing else is waited for
  document.head.append(
    Object.assign(document.createElement('link'), { rel: 'modulepreload', href: file }),
  );
  await textIsDrawn();
  const renderer = (await import(/* @vite-ignore */ file)) as Module;
  ({ AttributionControl, Map, Marker, Popup } = renderer);

  // The worker runs the same file, which is there already, and starts before there is a map.
  renderer.setWorkerUrl(file);
  renderer.prewarm();

  const style = document.createElement('style');
  style.textContent = renderer.styleSheet;
  // First, so that the app's own rules win.
  document.head.prepend(style);
}
