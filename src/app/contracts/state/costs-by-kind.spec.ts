import type { CostControlDetails } from '../../backend/contracts/cost-control';
import { formatPrice } from '../../core/formats/format-price';
import { costsByKind } from './costs-by-kind';

it.each([
  ['a credit', -12.5, '12,50'],
  ['no credit', 0, '0,00'],
])('shows %s without a sign', (_, credit, text) => {
  const costMap = { TANDRO_USAGE_CREDIT: credit };
  const [{ amount }] = costsByKind({ costMap } as unknown as CostControlDetails);
  expect(formatPrice(amount).split(/\s/)[0]).toBe(text);
});
