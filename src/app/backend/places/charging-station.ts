/** The `additionalInfo` of a charging station. */
export interface ChargingStationInfo {
  readonly numOfChargingPoint?: number | null;
  readonly powerInKw?: number | null;
  /** "TYPE_1" or "TYPE_2". */
  readonly type?: string | null;
  readonly paymentMethods?: readonly string[] | null;
  readonly parkingInformation?: string | null;
}
