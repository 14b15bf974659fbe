import { notThereYet } from '../ui-kit/not-there-yet/not-there-yet.routes';

export const registration = notThereYet;
export const completeRegistration = notThereYet;
export const forgotpassword = notThereYet;
