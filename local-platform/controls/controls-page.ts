import { accountsOf } from '../accounts/accounts.ts';
import { escapeHtml } from '../pages/page.ts';
import { html, type Call, type Reply } from '../server/http.ts';

interface Switch {
  readonly label: string;
  readonly method: string;
  readonly path: string;
  readonly body?: object;
}

const trouble = (label: string, body: object): Switch => ({
  label,
  method: 'POST',
  path: 'troubles',
  body: { path: '/corvane/', ...body },
});

const SWITCHES: readonly Switch[] = [
  trouble('Langsam: 3 Sekunden', { delay: 3000 }),
  trouble('Antwortet nie', { never: true }),
  trouble('Fehler 500', { status: 500 }),
  trouble('Wartung: 503', { status: 503 }),
  trouble('Verbindung bricht ab', { cut: 'before' }),
  trouble('Verbindung bricht nach der Arbeit ab', { cut: 'after' }),
  { label: 'Alle Anmeldungen ablaufen lassen', method: 'POST', path: 'expire-sessions' },
  {
    label: 'Wartungshinweis aushängen',
    method: 'PUT',
    path: 'maintenance',
    body: { comment: 'Wir arbeiten an der Plattform und sind um 14 Uhr zurück.' },
  },
];

const SCRIPT = `
  const say = (text) => (document.querySelector('output').textContent = text);
  async function control(method, path, body) {
    const answer = await fetch('/platform/' + path, {
      method, body: body && JSON.stringify(body), headers: { 'content-type': 'application/json' },
    });
    if (!answer.ok) say('Das ging nicht: ' + answer.status);
    await show();
  }
  const show = () => read().catch(() => say('Die Plattform antwortet nicht.'));
  async function read() {
    const [troubles, clock] = await Promise.all(['troubles', 'clock'].map((path) => fetch('/platform/' + path).then((r) => r.json())));
    say(troubles.length ? 'Eingeschaltet: ' + troubles.map((t) => JSON.stringify(t)).join(', ') : 'Alles läuft, wie es soll.');
    document.querySelector('time').textContent = new Date(clock.time).toLocaleString('de') + (clock.running ? '' : ' (steht)');
  }
  document.addEventListener('click', ({ target }) => {
    if (target.dataset.method) control(target.dataset.method, target.dataset.path, target.dataset.body && JSON.parse(target.dataset.body));
  });
  document.querySelector('form').addEventListener('submit', (event) => {
    event.preventDefault();
    const { time, running } = Object.fromEntries(new FormData(event.target));
    control('PUT', 'clock', { time: new Date(time).toISOString(), running: !!running });
  });
  show();
`;

const STYLE = `
  :root { font: 16px/1.5 system-ui, sans-serif; color: #14161b; background: #fafafa }
  body { margin: 0 auto; padding: 16px; max-width: 720px }
  h1 { font-size: 28px } h2 { font-size: 20px; margin: 32px 0 8px } table { border-collapse: collapse; width: 100% }
  td { border-bottom: 1px solid #e2e4e8; padding: 8px 8px 8px 0; vertical-align: top; overflow-wrap: anywhere } small { color: #565b66 }
  button { font: inherit; min-height: 48px; padding: 0 16px; margin: 0 8px 8px 0; border: 1px solid #868b96; border-radius: 8px; background: #fff; cursor: pointer }
  button.main { background: #14161b; color: #fff } input { font: inherit; padding: 8px } output { display: block; background: #f1f2f4; border-radius: 8px; padding: 12px; overflow-wrap: anywhere }
`;

const button = ({ label, method, path, body }: Switch, main = false) =>
  `<button ${main ? 'class="main" ' : ''}data-method="${method}" data-path="${path}" data-body="${escapeHtml(body ? JSON.stringify(body) : '')}">${label}</button>`;

/** For people who try the app: who can sign in, and what can be made to go wrong. */
export function controlsPage({ state }: Call): Reply {
  const customers = accountsOf(state).map(
    ({ username, password, customerType, note }) =>
      `<tr><td>${username}<br><small>${customerType === 'BUSINESS' ? 'Dienstkonto' : 'Privatkonto'}: ${note}</small></td><td>${password}</td></tr>`,
  );
  return html(`<!doctype html><html lang="de"><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1"><title>Die lokale Plattform</title><style>${STYLE}</style>
<h1>Die lokale Plattform</h1>
<p>Sie steht für alles, was außerhalb der App liegt. Wer das Cookie <code>pendo-state</code> auf einen eigenen Wert setzt, bekommt eine eigene, frische Welt.</p>
<output></output>
<h2>Störungen</h2>
${SWITCHES.map((one) => button(one)).join('')}
${button({ label: 'Störungen beenden', method: 'DELETE', path: 'troubles' }, true)}
${button({ label: 'Alles auf Anfang', method: 'POST', path: 'reset' }, true)}
<h2>Uhr</h2>
<p>Hier ist es <time></time>.</p>
<form><input type="datetime-local" name="time" required aria-label="Neue Zeit"> <label><input type="checkbox" name="running" checked> läuft weiter</label> <button>Stellen</button></form>
<h2>Wer sich anmelden kann</h2>
<table>${customers.join('')}</table>
<script>${SCRIPT}</script></html>`);
}
