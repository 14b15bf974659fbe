/** Followed by the id of a customer who was on a trip when the check-in SDK last responded. */
export const ON_TRIP_KEY = 'E_TARIF_RIDER/';
