import type { Position } from '../../core/position/map.service';
import type { OnDemandProvider } from './on-demand';

/** An operator's slip must not send the map to a place that is no number. */
function readNumber(text: string): number | undefined {
  const number = parseFloat(text);
  return Number.isNaN(number) ? undefined : number;
}

const VALUES = {
  DISPLAY_NAME: String,
  ON_DEMAND_AREA_NAME: String,
  ON_DEMAND_HAS_LIVE_TRACKING: (text: string) => text.toLowerCase() === 'true',
  PROVIDER_ALIAS_NAME: String,
  SERVICE_AREA_FOCUS_COORD: (text: string): Position | undefined => {
    const [lat, lng] = text.split(',').map(readNumber);
    return lat === undefined || lng === undefined ? undefined : { lat, lng };
  },
  SERVICE_AREA_FOCUS_POINT_ZOOM_LEVEL: readNumber,
};
export type ProviderParameterKey = keyof typeof VALUES;

/** What a provider of on-demand rides says about itself. */
export class ProviderParameterUtils {
  static getValue<Key extends ProviderParameterKey>(
    provider: Pick<OnDemandProvider, 'parameters'> | null | undefined,
    key: Key,
  ): ReturnType<(typeof VALUES)[Key]> | undefined {
    const value = provider?.parameters?.find((one) => one.key === key)?.value;
    if (value == null) return undefined;
    return VALUES[key](value) as ReturnType<(typeof VALUES)[Key]>;
  }
}
