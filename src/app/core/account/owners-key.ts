/** Storage key of the ids of all customers whose data is on this device. Changes when one of them leaves. */
export const OWNERS_KEY = 'CV_TRACES_OF';
