import { randomUUID } from 'node:crypto';

import { accountsOf } from '../accounts/accounts.ts';
import { notFound, redirect, type Call, type Route } from '../server/http.ts';
import { remembers } from '../state/platform-state.ts';
import { button, companyPage, foreignPage } from './page.ts';

/** Codes that the provider has given out and nobody has used yet, with the account they stand for. */
export const providerCodesOf = remembers(() => new Map<string, number>());

const company = (content: string) => companyPage('Morlen-ID', '#1f4e8c', content);

/** Leads to the provider's own page, as the app's configured address does. */
function authorize(call: Call) {
  const { redirect_uri: back = '', state = '' } = Object.fromEntries(call.query);
  return redirect(foreignPage(call, 'morlen-id', { back, answer: state }));
}

function choose(call: Call) {
  const back = new URL(call.query.get('back') ?? '');
  const answer = (code: string) => {
    const url = new URL(back);
    url.searchParams.set('state', call.query.get('answer') ?? '');
    if (code) url.searchParams.set('code', code);
    return url.href;
  };
  const people = accountsOf(call.state)
    .filter(({ active }) => active)
    .map(({ userId, username, customerType }) => {
      const code = randomUUID();
      providerCodesOf(call.state).set(code, userId);
      return button(
        answer(code),
        `${username}${customerType === 'BUSINESS' ? ' (Dienst)' : ''}`,
        true,
      );
    });
  return company(`<h1>Wer meldet sich an?</h1>${people.join('')}${button(answer(''), 'Abbruch')}`);
}

export const identityProviderRoutes: readonly Route[] = [
  ['GET', '/auth/realms/:realm/protocol/openid-connect/:page', authorize],
  [
    'GET',
    '/pages/morlen-id',
    (call) => {
      if (!URL.canParse(call.query.get('back') ?? '')) throw notFound();
      return choose(call);
    },
  ],
];
