import type { TextPipe } from '../../core/text/text.pipe';

/** Asks customers to check whether a change was made before they retry it, after a lost response. */
export const lostResponseText = (text: TextPipe): string =>
  text.transform(
    'COST_CONTROL_CONNECTION_ERROR_TEXT',
    'Die Verbindung wurde unterbrochen. Bitte prüfe, ob die Änderung schon gilt, bevor Du es erneut versuchst.',
  );
