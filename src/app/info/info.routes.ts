import { notThereYet } from '../ui-kit/not-there-yet/not-there-yet.routes';

export const faqs = notThereYet;
export const about = notThereYet;
export const feedback = notThereYet;
export const debugPanel = notThereYet;
