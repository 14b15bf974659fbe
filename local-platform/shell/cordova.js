// The phone's shell, played in a browser: what the real one puts on the page, with the same calls,
// events and answers. `pendoShell` steers it from tests, from the console or from a page.
(() => {
  const PREFIX = 'pendo-shell/';
  const stored = (key, fallback) =>
    JSON.parse(localStorage.getItem(PREFIX + key) ?? 'null') ?? fallback;
  const store = (key, value) => localStorage.setItem(PREFIX + key, JSON.stringify(value));
  const later = (work, ...values) => void setTimeout(() => work?.(...values));

  // What must hold before the app starts comes from the address (?shell={"platform":"iOS"}) and
  // stays for the tab.
  const given = new URLSearchParams(location.search).get('shell');
  if (given) sessionStorage.setItem(`${PREFIX}settings`, given);
  const settings = {
    platform: 'Android',
    model: 'Pixel 8',
    version: '5.4.1',
    versionCode: 50401,
    /** "face", "touch", another kind, or null. */
    biometrics: 'face',
    /** "fails" or "silent": the device's database does not open. */
    database: 'opens',
    /** Milliseconds until the shell is ready. */
    readyAfter: 0,
    ...JSON.parse(sessionStorage.getItem(`${PREFIX}settings`) ?? '{}'),
  };

  const log = [];
  const note = (what, ...details) => log.push({ what, details });
  let online = true;

  // Ready: told once, and at once to whoever listens later.
  let ready = false;
  const addListener = document.addEventListener.bind(document);
  document.addEventListener = (type, listener, options) => {
    if (type === 'deviceready' && ready) later(listener, new Event('deviceready'));
    else addListener(type, listener, options);
  };
  const fire = (type, init) => {
    const event = Object.assign(new Event(type, { cancelable: true }), init);
    document.dispatchEvent(event);
    return event;
  };

  // Requests past the web view
  async function sendRequest(url, options, ok, fail) {
    note('http', options.method, url);
    if (!online) return later(fail, { status: -1, error: 'There was an error with the request' });
    try {
      const body = typeof options.data === 'string' ? options.data : JSON.stringify(options.data);
      const headers = {
        ...(options.data && { 'content-type': 'application/json' }),
        ...options.headers,
      };
      const answer = await fetch(url, { method: options.method, headers, body });
      const text = await answer.text();
      const { status, statusText } = answer;
      if (!answer.ok) return fail({ status, statusText, error: text });
      ok({
        status,
        statusText,
        data: options.responseType === 'json' && text ? JSON.parse(text) : text || null,
      });
    } catch {
      fail({ status: -1, error: 'There was an error with the request' });
    }
  }

  // The device's database: the few statements that an app with one small table needs.
  function openDatabase({ name }, ok, fail) {
    if (settings.database === 'silent') return;
    if (settings.database === 'fails') return later(fail, new Error('could not open the database'));
    const key = `database/${name}`;
    const execute = (statement, values) => {
      const tables = stored(key, {});
      const words = /(?:TABLE IF NOT EXISTS|INTO|FROM) (\w+)(?: \(([^)]*)\))?/.exec(statement);
      const [, table, columns = ''] = words ?? [];
      const names = columns.split(',').map((column) => column.trim().split(' ')[0]);
      const where = /WHERE (\w+) = \?/.exec(statement)?.[1];
      const content = tables[table];
      if (statement.startsWith('CREATE')) {
        const primary = columns.split(',').find((column) => column.includes('PRIMARY KEY'));
        tables[table] ??= { primary: primary?.trim().split(' ')[0], rows: [] };
      } else if (!content) {
        throw new Error(`no such table: ${table}`);
      } else if (statement.startsWith('INSERT OR REPLACE')) {
        const row = Object.fromEntries(names.map((column, index) => [column, values[index]]));
        const { primary } = content;
        content.rows = [...content.rows.filter((other) => other[primary] !== row[primary]), row];
      } else if (statement.startsWith('DELETE')) {
        content.rows = content.rows.filter((row) => row[where] !== values[0]);
      } else if (statement.startsWith('SELECT *')) {
        return content.rows;
      } else {
        throw new Error(`not understood: ${statement}`);
      }
      store(key, tables);
      return [];
    };
    let last = Promise.resolve();
    later(ok, {
      execute(statement, values, done, failed) {
        last = last.then(() => execute(statement, values)).then(done, failed);
      },
      close() {},
    });
  }

  // A window over the app for pages of others. Their address can't be read from outside, so the
  // local platform's pages tell where they are and where they lead.
  function openBrowser(url, target = '_self', options = '') {
    note('browser', url, target, options);
    if (target !== '_blank') return target === '_system' ? null : void (location.href = url);
    const listeners = { beforeload: [], loadstart: [], exit: [] };
    const tell = (type, address, proceed) =>
      listeners[type].forEach((listener) => listener({ type, url: address }, proceed));

    const layer = document.createElement('div');
    layer.style.cssText =
      'position:fixed;inset:0;z-index:2147483647;background:#fff;display:flex;flex-direction:column';
    layer.innerHTML =
      '<div style="padding:8px 16px;background:#eee"><button style="font:600 16px system-ui;min-height:48px">Fertig</button></div>' +
      '<iframe title="Browser" style="flex:1;border:0"></iframe>';
    const frame = layer.querySelector('iframe');
    let open = true;
    const close = () => {
      if (!open) return;
      open = false;
      removeEventListener('message', hear);
      layer.remove();
      tell('exit', '');
    };
    const load = (address) => {
      tell('loadstart', address);
      if (open) frame.src = address;
    };
    const lead = (address) => {
      if (options.includes('beforeload=yes') && listeners.beforeload.length)
        tell('beforeload', address, load);
      else load(address);
    };
    const hear = ({ source, data }) => {
      if (source === frame.contentWindow && data?.pendoPageLeadsTo) lead(data.pendoPageLeadsTo);
    };
    addEventListener('message', hear);
    layer.querySelector('button').addEventListener('click', close);
    document.body.append(layer);
    later(lead, url);
    return { addEventListener: (type, listener) => listeners[type].push(listener), close };
  }

  // Where the phone lets the app know where it is
  const location_ = { enabled: true, authorization: 'authorized_when_in_use' };
  const locationHandlers = {};

  const push = {
    token: `token-${crypto.randomUUID()}`,
    permission: true,
    badge: 0,
    onToken: [],
    onMessage: [],
  };
  const keychain = { refuse: false };

  const shell = {
    http: { sendRequest },
    version: {
      name: (ok) => later(ok, settings.version),
      code: (ok) => later(ok, settings.versionCode),
    },
    files: {
      externalDataDirectory: 'file:///external/data/',
      documentsDirectory: 'file:///documents/',
      write(directory, name, data, ok) {
        pendoShell.files[directory + name] = data;
        later(ok, directory + name);
      },
      open(address, mimeType, ok, fail) {
        note('open file', address, mimeType);
        later(address in pendoShell.files ? ok : fail, undefined);
      },
    },
    browser: { open: openBrowser },
    database: { open: openDatabase },
    splashScreen: { hide: () => note('splash screen hidden') },
    location: {
      isEnabled: (ok) => later(ok, location_.enabled),
      isAvailable: (ok) =>
        later(ok, location_.enabled && location_.authorization.startsWith('authorized')),
      authorizationStatus: (ok) => later(ok, location_.authorization),
      requestAuthorization: (mode, ok) => later(ok, location_.authorization),
      onStateChange: (handler) => (locationHandlers.state = handler),
      onPermissionResult: (handler) => (locationHandlers.permission = handler),
      openSettings: () => note('location settings'),
    },
    push: {
      hasPermission: (ok) => later(ok, push.permission),
      requestPermission: (ok) => later(ok),
      onToken(ok) {
        push.onToken.push(ok);
        later(ok, push.token);
      },
      onMessage: (ok) => push.onMessage.push(ok),
      unregister: () => note('push unregistered'),
      setScreenName: (name) => note('screen', name),
      logEvent: (name, parameters) => note('event', name, parameters),
      logMessage: (message) => note('message', message),
      setCollectionEnabled: (enabled) => note('collection', enabled),
      setBadgeNumber: (number) => (push.badge = number),
      getBadgeNumber: (ok) => later(ok, push.badge),
      clearAllNotifications: () => note('notifications cleared'),
    },
    keychain: {
      isAvailable: (ok, fail) => later(settings.biometrics ? ok : fail, settings.biometrics),
      has: (key, ok, fail) => later(key in stored('keychain', {}) ? ok : fail, undefined),
      verify(key, prompt, ok, fail) {
        note('keychain prompt', prompt);
        if (keychain.refuse) later(fail, 'refused');
        else later(ok, stored('keychain', {})[key]);
      },
      save(key, value, confirm, ok) {
        store('keychain', { ...stored('keychain', {}), [key]: value });
        later(ok);
      },
      delete(key, ok) {
        const { [key]: gone, ...others } = stored('keychain', {});
        store('keychain', others);
        later(ok, gone && undefined);
      },
    },
    paypalRisk: {
      init: (ok) => later(ok),
      clientMetadataId: (ok) => later(ok, 'pendo-metadata-id'),
    },
  };

  /** Everything that a person, a network or another server does to the phone. */
  const pendoShell = {
    settings,
    /** What the app asked of the shell, oldest first: {what, details}. */
    log,
    /** Saved files by address. */
    files: {},
    keychain,
    /** The hardware back button. Returns whether the app took care of it. */
    back: () => fire('backbutton').defaultPrevented,
    pause: () => fire('pause'),
    resume: () => fire('resume'),
    network(connected) {
      online = connected;
      fire(connected ? 'online' : 'offline');
    },
    /** A push message, as in {tap: 'background', dl: '#/bookings/4711'}. */
    push: (message) =>
      push.onMessage.forEach((ok) => ok({ messageType: 'notification', ...message })),
    renewPushToken: (token) => push.onToken.forEach((ok) => ok((push.token = token))),
    /** A link to the app's web host, opened outside: its hash part. */
    link: (hash) => fire('universallink', { hash }),
    location(enabled, authorization) {
      Object.assign(location_, { enabled, authorization });
      locationHandlers.state?.(
        settings.platform === 'iOS' ? authorization : enabled ? 'high_accuracy' : 'off',
      );
    },
  };

  Object.defineProperty(navigator, 'onLine', { get: () => online, configurable: true });
  addEventListener('DOMContentLoaded', () =>
    setTimeout(() => {
      Object.assign(window, {
        shell,
        device: { platform: settings.platform, model: settings.model },
      });
      ready = true;
      fire('deviceready');
    }, settings.readyAfter),
  );
  window.pendoShell = pendoShell;
})();
