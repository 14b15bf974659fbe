import type { ValidatedTicket } from '../../backend/tickets/ticket';
import type { DialogReference } from '../../core/dialog/dialogs';
import type { DialogService } from '../../dialogs/dialog.service';

const load = () => import('./ticket-dialog').then((m) => m.TicketDialogComponent);

/** Who has seen his tickets can open them in a tunnel, too. */
export function prepareTicketDialog(): void {
  Promise.all([load(), import('../../dialogs/dialog-host')]).catch(() => undefined);
}

/** A bought ticket as the inspector wants to see it. */
export function openTicketDialog(
  dialogs: DialogService,
  data: ValidatedTicket,
): DialogReference<void> | null {
  return dialogs.open('ticket-dialog', { data, disableClose: false }, load);
}
