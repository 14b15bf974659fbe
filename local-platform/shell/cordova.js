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
    /** Location services are on. */
    location: true,
    /** How far the app may use them; "not_determined" asks and waits for `pendoShell.location`. */
    authorization: 'authorized_when_in_use',
    /** Push messages: "granted", "asks" (and then grants) or "refused". */
    push: 'granted',
    /** Parts that answer with a failure: "version", "files", "location", "push". */
    fails: [],
    /** Milliseconds until the shell is ready. */
    readyAfter: 0,
    ...JSON.parse(sessionStorage.getItem(`${PREFIX}settings`) ?? '{}'),
  };
  const answer = (part, ok, fail, value) =>
    settings.fails.includes(part) ? later(fail, `${part} failed`) : later(ok, value);

  const log = [];
  const note = (what, ...details) => log.push({ what, details });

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

  // The network: the browser's own, unless `pendoShell.network` has taken it away. What lies in the
  // app's package can be read without any.
  let connected = true;
  const browserOnline = Object.getOwnPropertyDescriptor(Navigator.prototype, 'onLine').get;
  Object.defineProperty(navigator, 'onLine', {
    get: () => connected && browserOnline.call(navigator),
    configurable: true,
  });
  for (const type of ['online', 'offline']) addEventListener(type, () => fire(type));
  const load = fetch;
  window.fetch = async (request, options) => {
    const { href } = new URL(request.url ?? request, document.baseURI);
    if (connected || href.startsWith(document.baseURI)) return load(request, options);
    throw new TypeError('Failed to fetch');
  };

  // Requests past the web view
  async function sendRequest(url, { method, responseType, headers, data }, ok, fail) {
    note('http', method, url);
    let outcome;
    try {
      const sent = new Headers(headers);
      if (data && !sent.has('content-type')) sent.set('content-type', 'application/json');
      const body = typeof data === 'string' ? data : JSON.stringify(data);
      const answer = await fetch(url, { method: method.toUpperCase(), headers: sent, body });
      const { status, statusText } = answer;
      if (!answer.ok) {
        const error = await answer.text();
        outcome = () => fail({ status, statusText, error });
      } else {
        const content = await {
          arraybuffer: () => answer.arrayBuffer(),
          blob: () => answer.blob(),
          json: async () => JSON.parse((await answer.text()) || 'null'),
          text: () => answer.text(),
        }[responseType]();
        outcome = () => ok({ status, statusText, data: content });
      }
    } catch {
      outcome = () => fail({ status: -1, error: 'There was an error with the request' });
    }
    outcome();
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
        // A caller that throws on its answer must not fail the next one's transaction.
        last = last
          .then(() => execute(statement, values))
          .then(done, failed)
          .catch(reportError);
      },
      close() {},
    });
  }

  // A window over the app for pages of others. Their address can't be read from outside, so the
  // local platform's pages tell where they are and where they lead.
  let browser = null;
  function openBrowser(url, target = '_self', options = '') {
    note('browser', url, target, options);
    if (target === '_system') return null;
    if (target === '_self' && new URL(url, document.baseURI).origin === location.origin) {
      location.href = url;
      return null;
    }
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
    const visited = [];
    const opened = {
      addEventListener: (type, listener) => listeners[type].push(listener),
      close() {
        if (browser !== opened) return;
        browser = null;
        removeEventListener('message', hear);
        layer.remove();
        tell('exit', '');
      },
      /** The phone's back button belongs to this window while it is open. */
      back() {
        const former = options.includes('hardwareback=no') ? undefined : visited.at(-2);
        if (!former) return opened.close();
        visited.splice(-2);
        show(former);
      },
    };
    const show = (address) => {
      visited.push(address);
      tell('loadstart', address);
      if (browser === opened) frame.src = address;
    };
    const lead = (address) => {
      if (options.includes('beforeload=yes') && listeners.beforeload.length)
        tell('beforeload', address, show);
      else show(address);
    };
    const hear = ({ source, data }) => {
      if (source !== frame.contentWindow) return;
      if (data?.pendoPageLeadsTo) lead(data.pendoPageLeadsTo);
      else if (data?.pendoPage && data.pendoPage !== visited.at(-1)) {
        // The server has sent the window on to another page.
        visited.splice(-1, 1, data.pendoPage);
        tell('loadstart', data.pendoPage);
      }
    };
    browser?.close();
    browser = opened;
    addEventListener('message', hear);
    layer.querySelector('button').addEventListener('click', opened.close);
    document.body.append(layer);
    later(lead, url);
    return opened;
  }

  // Where the phone lets the app know where it is
  const locationHandlers = { asked: [] };
  const isIOS = settings.platform === 'iOS';
  const isAuthorized = () => settings.authorization.startsWith('authorized');

  // Push messages reach a phone that has a token.
  const push = { badge: 0, onToken: [], onMessage: [] };
  const pushToken = () => {
    if (!stored('push-token')) store('push-token', `token-${crypto.randomUUID()}`);
    return stored('push-token');
  };

  const keychain = { refuse: false };
  const passwords = () => stored('keychain', {});

  const shell = {
    http: { sendRequest },
    version: {
      name: (ok, fail) => answer('version', ok, fail, settings.version),
      code: (ok, fail) => answer('version', ok, fail, settings.versionCode),
    },
    files: {
      externalDataDirectory: 'file:///external/data/',
      documentsDirectory: 'file:///documents/',
      write(directory, name, data, ok, fail) {
        if (!settings.fails.includes('files')) pendoShell.files[directory + name] = data;
        answer('files', ok, fail, directory + name);
      },
      open(address, mimeType, ok, fail) {
        note('open file', address, mimeType);
        if (address in pendoShell.files) later(ok);
        else later(fail, 'file not found');
      },
    },
    browser: { open: openBrowser },
    database: { open: openDatabase },
    splashScreen: { hide: () => note('splash screen hidden') },
    location: {
      isEnabled: (ok, fail) => answer('location', ok, fail, settings.location),
      isAvailable: (ok, fail) => answer('location', ok, fail, settings.location && isAuthorized()),
      authorizationStatus: (ok, fail) => answer('location', ok, fail, settings.authorization),
      requestAuthorization(mode, ok, fail) {
        note('location request', mode);
        if (settings.authorization === 'not_determined') locationHandlers.asked.push(ok);
        else answer('location', ok, fail, settings.authorization);
      },
      onStateChange: (handler) => (locationHandlers.state = handler),
      onPermissionResult: (handler) => (locationHandlers.permission = handler),
      openSettings: () => note('location settings'),
    },
    push: {
      hasPermission: (ok, fail) => answer('push', ok, fail, settings.push === 'granted'),
      requestPermission(ok, fail) {
        note('push request');
        if (settings.push === 'asks') settings.push = 'granted';
        answer('push', ok, fail);
      },
      onToken(ok, fail) {
        push.onToken.push(ok);
        answer('push', ok, fail, pushToken());
      },
      onMessage: (ok) => push.onMessage.push(ok),
      unregister() {
        note('push unregistered');
        store('push-token', null);
      },
      setScreenName: (name) => note('screen', name),
      logEvent: (name, parameters) => note('event', name, parameters),
      logMessage: (message) => note('message', message),
      setCollectionEnabled: (enabled) => note('collection', enabled),
      setBadgeNumber: (number) => (push.badge = number),
      getBadgeNumber: (ok, fail) => answer('push', ok, fail, push.badge),
      clearAllNotifications: () => note('notifications cleared'),
    },
    keychain: {
      isAvailable: (ok, fail) => later(settings.biometrics ? ok : fail, settings.biometrics),
      has(key, ok, fail) {
        if (key in passwords()) later(ok);
        else later(fail, 'nothing kept');
      },
      verify(key, prompt, ok, fail) {
        note('keychain prompt', prompt);
        if (keychain.refuse || !(key in passwords())) later(fail, 'refused');
        else later(ok, passwords()[key]);
      },
      save(key, value, confirm, ok) {
        store('keychain', { ...passwords(), [key]: value });
        later(ok);
      },
      delete(key, ok) {
        // What is undefined is not written.
        store('keychain', { ...passwords(), [key]: undefined });
        later(ok);
      },
    },
    paypalRisk: {
      init: (ok) => later(ok),
      clientMetadataId: (ok) => later(ok, 'pendo-metadata-id'),
    },
  };

  /** Everything that a person, a network or another server does to the phone. */
  const pendoShell = {
    /** As they are now; most of them may change while the app runs. */
    settings,
    /** What the app asked of the shell, oldest first: {what, details}. */
    log,
    /** Saved files by address. */
    files: {},
    keychain,
    /** The hardware back button. Returns whether somebody took care of it. */
    back() {
      if (!browser) return fire('backbutton').defaultPrevented;
      browser.back();
      return true;
    },
    pause: () => fire('pause'),
    resume: () => fire('resume'),
    network(available) {
      connected = available;
      dispatchEvent(new Event(available ? 'online' : 'offline'));
    },
    /** A push message, as in {tap: 'background', dl: '#/bookings/4711'}. */
    push(message) {
      if (!stored('push-token')) return;
      push.onMessage.forEach((ok) => ok({ messageType: 'notification', ...message }));
    },
    renewPushToken(token) {
      store('push-token', token);
      push.onToken.forEach((ok) => ok(token));
    },
    /** A link to the app's web host, opened outside: its hash part. */
    link: (hash) => fire('universallink', { hash }),
    /** Somebody switches the phone's location on or off, or answers what the app may know. */
    location(enabled, authorization = settings.authorization) {
      const switched = enabled !== settings.location;
      const answered = authorization !== settings.authorization;
      Object.assign(settings, { location: enabled, authorization });
      locationHandlers.asked.splice(0).forEach((ok) => ok(authorization));
      if (isIOS) return locationHandlers.state?.(authorization);
      if (answered) locationHandlers.permission?.({ ACCESS_FINE_LOCATION: authorization });
      if (switched) locationHandlers.state?.(enabled ? 'high_accuracy' : 'off');
    },
  };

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
