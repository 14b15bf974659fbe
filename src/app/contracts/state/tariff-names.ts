import type { ContractInformation } from '../../backend/contracts/cost-control';

/** A contract's name holds its tariffs: "CarSharing & Bike Flex". */
export interface TariffNames {
  readonly bikeShare: string;
  /** Only where it is another one than the one for bikes. */
  readonly carShare: string | null;
  /** While a change is ahead. */
  readonly nextBikeShare: string | null;
}

/** What stands after the first "and", or all of it. */
const second = (name: string, and: string) => (name.split(and)[1] ?? name).trimStart();

export function tariffNamesOf(contract: ContractInformation): TariffNames {
  // Some contracts come without a name.
  const name = contract.currentContractName ?? '';
  const bikeShare = second(name, '&');
  const carShare = name.split('&')[0].trimEnd();
  return {
    bikeShare,
    carShare: carShare === bikeShare ? null : carShare,
    nextBikeShare: contract.nextContractName ? second(contract.nextContractName, ' & ') : null,
  };
}

/** The name under which its picture lies. */
export const getUrlFromName = (tariff: string) => tariff.replace(/\s/g, '').toLowerCase();
