import { invalid, type Route } from '../server/http.ts';
import { remembers, type PlatformState } from '../state/platform-state.ts';
import { accountsOf, type Account } from './accounts.ts';

/** Tokens in mails that have been sent and not used yet, with the account they confirm. */
const confirmationsOf = remembers(() => new Map([['frida-2025', 13]]));

/** Where the link of the mail leads; null for whoever needs none. */
export function confirmationLink(state: PlatformState, { userId }: Account) {
  const [token] = [...confirmationsOf(state)].find(([, id]) => id === userId) ?? [];
  return token ? `/#/login?email_confirm_token=${token}` : null;
}

export const registrationRoutes: readonly Route[] = [
  [
    'POST',
    '/corvane/rest/registration/complete',
    ({ state, body }) => {
      const token = String((body as { token?: unknown } | null)?.token);
      const account = accountsOf(state).find(
        ({ userId }) => userId === confirmationsOf(state).get(token),
      );
      // Never 401: the app would take that for the end of somebody's session.
      if (!account) throw invalid('This token has been used, or was never given out');
      confirmationsOf(state).delete(token);
      account.active = true;
      account.note = 'hat ihre Registrierung gerade bestätigt';
    },
  ],
];
