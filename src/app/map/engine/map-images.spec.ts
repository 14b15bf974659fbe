import type { Map } from 'maplibre-gl';

import { MapImages } from './map-images';

it('draws only the app’s own markers, not icons of the map’s style that failed to load', () => {
  let resolve = (_: string): unknown => null;
  const map = { setMissingStyleImageResolver: (resolver: typeof resolve) => (resolve = resolver) };
  const images = new MapImages(map as unknown as Map);
  const add = vi.spyOn(images, 'add').mockResolvedValue();
  ['park', 'small:place.BUS_STOP', 'big:finish', 'selected:place.POI'].forEach(resolve);
  expect(add.mock.calls.flat()).toEqual([
    'small:place.BUS_STOP',
    'big:finish',
    'selected:place.POI',
  ]);
});
