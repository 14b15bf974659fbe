import type { Ticket, TicketValidation } from '../../backend/tickets/ticket';
import { endOf } from './ticket-rules';

/** "valid": now. Whatever else it is must be seen at a glance, in black and white, too. */
export type TicketState = 'valid' | 'future' | 'expired' | 'cancelled';

/** A ticket that is over doesn't show its code. Whatever isn't known to be good counts as over. */
export const isTicketOver = (state: TicketState): boolean =>
  state !== 'valid' && state !== 'future';

type Time = Ticket['expirationDate'];
const timeOf = (time: Time) => (time ? new Date(time).getTime() : null);

/** From when to when a ride or a period lasts, in epoch milliseconds; null where nobody knows. */
export function periodOf(ticket: Ticket, validation?: TicketValidation | null) {
  const from = validation?.validFrom || timeOf(ticket.subscriptionTicketValidFrom);
  const to = validation?.validTo || timeOf(ticket.subscriptionTicketValidTo);
  return { from, to };
}

export function ticketState(
  ticket: Ticket,
  validation: TicketValidation | null | undefined,
  now: number,
): TicketState {
  if (ticket.cancelled || validation?.cancelled) return 'cancelled';
  const { from, to } = periodOf(ticket, validation);
  const isBought = !validation && !ticket.subscription;
  const end = isBought ? timeOf(ticket.expirationDate) : (to ?? (validation && endOf(validation)));
  if (validation?.expired || (end && end <= now)) return 'expired';
  // A ticket that was valid when it was made is no future one for a device whose clock is behind.
  const begins = from
    ? from > Math.max(now, validation?.creationDate ?? 0)
    : !!ticket.subscriptionPresale;
  return !isBought && begins ? 'future' : 'valid';
}
