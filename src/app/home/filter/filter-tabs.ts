import type {
  MapFilterDto,
  MapFilterResponse,
  MapRootFilterType,
} from '../../backend/map-filter/map-filter';
import { providerLogo } from '../../backend/providers/providers';
import type {
  MobilityFilterType,
  MobilityTypeFilter,
} from '../../core/formats/mobility-type-filter';
import { typeIcon } from '../../ui-kit/type-icon/type-icon';

export interface MobilityFilterTab {
  readonly id: string;
  readonly titleKey: string;
  readonly title: string;
  readonly mobilityTypeKey: MobilityFilterType;
  readonly mobilityProviders: readonly MapFilterDto[];
}

const TABS: Readonly<Record<MapRootFilterType, readonly [MobilityFilterType, string, string]>> = {
  CAR_FILTER: ['CAR_SHARING', 'CAR_SHARING', 'Carsharing'],
  BIKE_FILTER: ['BIKE_SHARING', 'BIKE_SHARING', 'Leihräder'],
  SCOOTER_FILTER: ['SCOOTER', 'SCOOTER', 'E-Scooter'],
  ROLLER_FILTER: ['ROLLER', 'ROLLER_SHARING', 'Roller'],
  BIKE_BOX_FILTER: ['BIKE_BOX', 'BIKE_BOX', 'Fahrradboxen'],
};

/** One for each group that this app knows. */
export function filterTabs(groups: readonly MapFilterResponse[]): readonly MobilityFilterTab[] {
  return groups
    .filter(({ mapRootFilterType }) => Object.hasOwn(TABS, mapRootFilterType))
    .map(({ mapRootFilterType, mapFilterDtos }, index) => {
      const [mobilityTypeKey, name, title] = TABS[mapRootFilterType];
      const titleKey = `MOBILITY_PROVIDER_FILTER_TAB_TITLE_${name}`;
      return { id: `${index}`, titleKey, title, mobilityTypeKey, mobilityProviders: mapFilterDtos };
    });
}

/** Of the kinds of places, only charging stations can be switched on their own. */
export const isShown = ({ filterType, type }: MapFilterDto) =>
  filterType === 'MOBILITY_TYPE' || type === 'CHARGING_STATION';

export const labelKey = ({ filterValue }: MapFilterDto) =>
  `MOBILITY_PROVIDER_FILTER_LABEL_${filterValue.replaceAll(' ', '_').toUpperCase()}`;

/** Providers without a picture of their own have the sign of what they offer. */
export const iconPath = ({ filterValue, type }: MapFilterDto): string | undefined =>
  providerLogo(filterValue) ?? typeIcon(type) ?? undefined;

type Filter = Partial<MobilityTypeFilter>;

/** A provider that came after the filter was stored is on until somebody switches it off. */
export function isOn(filter: Filter, { filterType, filterValue, type }: MapFilterDto): boolean {
  return filterType === 'PLACE_TYPE'
    ? !!filter[type as keyof Filter]
    : (filter.mobilityProviderFilter?.[filterValue] ?? true);
}

export function switched(
  filter: Filter,
  { filterType, filterValue, type }: MapFilterDto,
  on: boolean,
): Filter {
  if (filterType === 'PLACE_TYPE') return { ...filter, [type]: on };
  const providers = { ...filter.mobilityProviderFilter, [filterValue]: on };
  return { ...filter, mobilityProviderFilter: providers };
}
