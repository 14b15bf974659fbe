/**
 * Where the device notes the ride that is being booked for this customer, until he has heard how that has
 * ended: he may leave his login or the app before.
 */
export const untoldRideOf = (userId: number | null): string => `CV_UNTOLD_RIDE/${userId}`;
