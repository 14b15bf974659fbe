import type { TextPipe } from '../../core/text/text.pipe';

/** For a contract, or what belongs to it: the customer looks how it stands before he tries again. */
export const lostAnswerText = (text: TextPipe): string =>
  text.transform(
    'COST_CONTROL_CONNECTION_ERROR_TEXT',
    'Die Verbindung wurde unterbrochen. Bitte prüfe, ob die Änderung schon gilt, bevor Du es erneut versuchst.',
  );
