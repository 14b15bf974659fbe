// The map renderer, and the only place that loads it. Everybody else comes here by `import()`.
import { prewarm, setWorkerUrl } from 'maplibre-gl';

export { AttributionControl, Map, Marker, Popup } from 'maplibre-gl';

const FILES = new URL('assets/map/', document.baseURI).href;

setWorkerUrl(`${FILES}maplibre-gl-worker.mjs`);
// Its worker starts now, not when there is a map.
prewarm();

const styleSheet = document.createElement('link');
styleSheet.rel = 'stylesheet';
styleSheet.href = `${FILES}maplibre-gl.css`;
// First, so that the app's own rules win.
document.head.prepend(styleSheet);
