import type { CostControlDetails } from '../../backend/contracts/cost-control';

const CREDITS = ['TANDRO_SHARING_CREDIT', 'TANDRO_USAGE_CREDIT'];

/** Returns the costs by kind. Credits, which owners earn by sharing their car, become positive amounts. */
export const costsByKind = (details: CostControlDetails | null | undefined) =>
  Object.entries(details?.costMap ?? {}).map(([kind, amount]) => {
    const isCredit = CREDITS.includes(kind);
    return { kind, isCredit, amount: isCredit ? 0 - amount : amount };
  });
