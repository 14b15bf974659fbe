import type { CostControlDetails } from '../../backend/contracts/cost-control';

const CREDITS = ['TANDRO_SHARING_CREDIT', 'TANDRO_USAGE_CREDIT'];

/** What a means of transport has cost, by kind. What it has earned its owner is told without a minus. */
export const costKindsOf = (details: CostControlDetails | null | undefined) =>
  Object.entries(details?.costMap ?? {}).map(([kind, amount]) => {
    const isCredit = CREDITS.includes(kind);
    return { kind, isCredit, amount: isCredit ? -amount : amount };
  });
