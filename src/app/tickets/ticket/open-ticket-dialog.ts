import type { ValidatedTicket } from '../../backend/tickets/ticket';
import type { DialogReference } from '../../core/dialog/dialogs';
import type { DialogService } from '../../dialogs/dialog.service';

/** A bought ticket as the inspector wants to see it. */
export function openTicketDialog(
  dialogs: DialogService,
  data: ValidatedTicket,
): DialogReference<void> | null {
  return dialogs.open('ticket-dialog', { data, disableClose: false }, () =>
    import('./ticket-dialog').then((m) => m.TicketDialogComponent),
  );
}
