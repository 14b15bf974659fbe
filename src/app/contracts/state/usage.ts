import type {
  CostControlMobilityTypeDTO,
  CostControlOverview,
  UnusedQuota,
} from '../../backend/contracts/cost-control';
import { MobilityTypePercentageMap } from '../../core/formats/mobility-type-percentage-map';

/** What is left of the money that the customer was given for one means of transport, or for all. */
export interface Budget {
  readonly mobilityType: string | null;
  readonly remainingValue: number;
  readonly quotas: readonly UnusedQuota[];
}

export interface UsageRow {
  readonly mobilityType: string;
  readonly totalCharge: number;
  /** Something that is paid already waits to be used. */
  readonly hasQuota: boolean;
}

export interface Usage {
  readonly charge: number;
  readonly shares: MobilityTypePercentageMap;
  readonly rows: readonly UsageRow[];
  /** The budget for all means of transport first; without it none is shown. */
  readonly budgets: readonly Budget[];
}

const sum = (values: readonly number[]) => values.reduce((all, value) => all + value, 0);
/** Rounded to cents: computers add tiny fractions to a sum. */
const euros = (values: readonly number[]) => Math.round(sum(values) * 100) / 100;

/** Only money is a budget: what else a coupon has given stands in the other quotas as well. */
const moneyOf = ({ unusedCouponQuotas }: CostControlMobilityTypeDTO) =>
  (unusedCouponQuotas ?? []).filter(({ unit }) => unit === 'AMOUNT');

export function usageOf(overview: CostControlOverview | null): Usage {
  const entries = overview?.costControlMobilityTypeDTOS ?? [];
  return {
    charge: overview?.charge ?? 0,
    shares: sharesOf(entries),
    rows: entries.flatMap((entry) =>
      entry.mobilityType
        ? {
            mobilityType: entry.mobilityType,
            totalCharge: entry.totalCharge ?? 0,
            hasQuota: !!sum([
              moneyOf(entry).length,
              entry.unusedTariffQuotas?.length ?? 0,
              entry.unusedDistanceQuota ?? 0,
              entry.unusedTimeQuota ?? 0,
            ]),
          }
        : [],
    ),
    budgets: budgetsOf(entries),
  };
}

/** Credits and what cost nothing have no part of the whole. */
function sharesOf(entries: readonly CostControlMobilityTypeDTO[]): MobilityTypePercentageMap {
  const charges = new Map<string, number>();
  for (const { mobilityType, totalCharge } of entries) {
    if (!mobilityType || !totalCharge || totalCharge < 0) continue;
    charges.set(mobilityType, (charges.get(mobilityType) ?? 0) + totalCharge);
  }
  const total = sum([...charges.values()]);
  return new Map([...charges].map(([type, charge]) => [type, (charge / total) * 100]));
}

function budgetsOf(entries: readonly CostControlMobilityTypeDTO[]): readonly Budget[] {
  const all = entries.flatMap(moneyOf);
  const budget = (mobilityType: string | null, money: readonly UnusedQuota[]): Budget => ({
    mobilityType,
    remainingValue: euros(money.map(({ value }) => value)),
    quotas: all.filter((quota) => quota.mobilityType === mobilityType),
  });
  const general = budget(
    null,
    all.filter(({ mobilityType }) => mobilityType === null),
  );
  if (!general.remainingValue) return [];
  const bound = entries.flatMap((entry) => {
    const money = moneyOf(entry);
    return entry.mobilityType && money.length ? budget(entry.mobilityType, money) : [];
  });
  return [general, ...bound];
}
