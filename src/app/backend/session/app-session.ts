import type { AccountPaymentMethod } from '../payment/payment';

export const CustomerType = { PRIVATE: 'PRIVATE', BUSINESS: 'BUSINESS' } as const;
export type CustomerType = keyof typeof CustomerType;

/** The roles that the app asks for; the platform may send others. */
export const UserRole = {
  STANDARD_USER: 'STANDARD_USER',
  TANDRO_USER: 'TANDRO_USER',
  CONTROLLING_CUSTOMER: 'CONTROLLING_CUSTOMER',
} as const;

export interface Avatar {
  readonly base64: string;
  readonly avatarName: string;
}

/** One signed-in account. */
export interface AppSession {
  /** -1 for the temporary session of a customer who has not accepted the terms yet. */
  readonly userId: number;
  readonly token: string;
  readonly customerNumber: string;
  readonly customerType: CustomerType;
  readonly username: string;
  readonly firstname: string;
  readonly lastname: string;
  readonly title: string;
  readonly termsAccepted: boolean;
  /** Absent while the customer has never answered. */
  readonly newsletter?: boolean | null;
  readonly roles?: readonly string[];
  /** None until the customer has added a way to pay. */
  readonly paymentMethod?: AccountPaymentMethod | null;
  /** Known to the app only. */
  readonly avatar?: Avatar | null;
  /** As it is stored while its customer is asked to sign in again. */
  readonly hasEnded?: boolean;
}

export interface LoginData {
  readonly username: string;
  readonly password: string;
  readonly tenant: string;
  /** Set when an account of this type is to be added. */
  readonly customerType?: CustomerType | null;
}

/** Whether an answer is a session at all: a proxy's page or an empty record is none. */
export function isAppSession(value: unknown): value is AppSession {
  const session = value as Partial<AppSession> | null | undefined;
  return typeof session?.userId === 'number' && typeof session.token === 'string';
}
