import { notThereYet } from '../ui-kit/not-there-yet/not-there-yet.routes';

export const tandro = notThereYet;
export const costcontrol = notThereYet;
export const tarif = notThereYet;
export const coupons = notThereYet;
