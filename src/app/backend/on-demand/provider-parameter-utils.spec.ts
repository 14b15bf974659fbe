import { ProviderParameterKey, ProviderParameterUtils } from './provider-parameter-utils';

it.each<[ProviderParameterKey, string | null, unknown]>([
  ['DISPLAY_NAME', null, undefined],
  ['ON_DEMAND_HAS_LIVE_TRACKING', null, undefined],
  ['SERVICE_AREA_FOCUS_COORD', null, undefined],
  ['ON_DEMAND_HAS_LIVE_TRACKING', 'TRUE', true],
  ['ON_DEMAND_HAS_LIVE_TRACKING', 'ja', false],
  ['SERVICE_AREA_FOCUS_COORD', '10.5,20.25,7', { lat: 10.5, lng: 20.25 }],
  ['SERVICE_AREA_FOCUS_COORD', '10.5', undefined],
  ['SERVICE_AREA_FOCUS_COORD', 'Morlen,Markt', undefined],
  ['SERVICE_AREA_FOCUS_POINT_ZOOM_LEVEL', '12.5x', 12.5],
  ['SERVICE_AREA_FOCUS_POINT_ZOOM_LEVEL', 'nah', undefined],
])('reads %s "%s" as %j', (key, value, read) => {
  const parameters = [
    { key: 'OTHER', value: '1' },
    { key, value },
    { key, value: 'a second one' },
  ];
  expect(ProviderParameterUtils.getValue({ parameters }, key)).toEqual(read);
  expect(ProviderParameterUtils.getValue({ parameters: null }, key)).toBeUndefined();
});
