/** How a booking, a ride or an entry stands; the first five have a badge with a colour. */
export const IconStatus = {
  active: 'active',
  unlocked: 'unlocked',
  cancelled: 'cancelled',
  booked: 'booked',
  open: 'opened',
  couponAvailable: 'couponAvailable',
  favorite: 'favorite',
  used: 'used',
  default: 'default',
  cancelRequested: 'cancelRequested',
  updateRequested: 'updateRequested',
  expired: 'expired',
  paused: 'paused',
  pausedLocked: 'pausedLocked',
  pausedUnlocked: 'pausedUnlocked',
} as const;
export type IconStatus = (typeof IconStatus)[keyof typeof IconStatus];

/** A badge: its look and its word. */
export interface StatusIconData {
  readonly status: string;
  readonly title: string;
}
