import cancelIcon from '@material-symbols/svg-400/outlined/cancel.svg';
import checkIcon from '@material-symbols/svg-400/outlined/check_circle.svg';
import doneIcon from '@material-symbols/svg-400/outlined/check_circle-fill.svg';

import type { BookingStatus } from '../../backend/bookings/booking';
import type { StatusIconData } from '../../core/status/icon-status';
import type { TimePart } from '../state/booking-times';

/** One line of a card's details. */
export interface BookingRow {
  readonly label: string;
  /** Line breaks in it are kept. */
  readonly value?: string | number | null;
  /** A sign of warning stands beside it. */
  readonly warns?: boolean;
  /** Outside the app. */
  readonly link?: string;
  /** Who in the company pays, with the way to change it. */
  readonly isCostAssignment?: boolean;
}

/** What the frame of all cards shows of one booking. */
export interface BookingView {
  readonly icon: string;
  readonly name: string;
  /** A sign beside the name, and what it says. */
  readonly sign?: { readonly icon: string; readonly text: string } | null;
  readonly place?: string | null;
  readonly time: readonly TimePart[];
  readonly status: StatusView | StatusIconData | null;
  /** What there is nothing to say about is left out. */
  readonly rows: readonly (BookingRow | null | false | undefined)[];
}

export interface StatusView {
  readonly icon: string | null;
  readonly text: string;
}

const STATUS_ICONS: Partial<Record<BookingStatus, string>> = {
  CONFIRMED: checkIcon,
  UNLOCKED: checkIcon,
  CANCELLED: cancelIcon,
  EXPIRED: cancelIcon,
  USED: doneIcon,
};

export const statusIcon = (status: BookingStatus): string | null => STATUS_ICONS[status] ?? null;
