import { notThereYet } from '../ui-kit/not-there-yet/not-there-yet.routes';

export const eTarif = notThereYet;
