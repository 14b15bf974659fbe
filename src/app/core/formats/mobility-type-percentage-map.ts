/** How a whole splits over means of transport, in percent; in the order in which it is shown. */
export type MobilityTypePercentageMap = ReadonlyMap<string, number>;
