/** The key under which a customer's confirmed rides are stored, if there are any. */
export const confirmedRidesKey = (userId: number | null): string => `ON_DEMAND_CONFIRMED/${userId}`;
