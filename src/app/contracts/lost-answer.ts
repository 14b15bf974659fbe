import { Dialogs } from '../core/dialog/dialogs';
import { TextPipe } from '../core/text/text.pipe';

/** Something was sent and nobody knows whether it was done: the customer looks before he tries again. */
export function tellLostAnswer(dialogs: Dialogs, text: TextPipe): void {
  dialogs.openAlertDialog({
    direct: true,
    data: {
      title: text.transform('TICKETSHOP_ERROR_CONNECTION_ERROR_TITLE', 'Verbindungsproblem'),
      text: text.transform(
        'COST_CONTROL_CONNECTION_ERROR_TEXT',
        'Die Verbindung wurde unterbrochen. Bitte prüfe, ob die Änderung schon gilt, bevor Du es erneut versuchst.',
      ),
    },
  });
}
