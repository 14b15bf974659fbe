import { useConfig } from '../config/testing';
import { InAppBrowserService } from './in-app-browser.service';
import { BrowserWindow, Shell } from './shell';

describe('InAppBrowserService', () => {
  let service: InAppBrowserService;
  let closed: (string | null)[];
  let opened: number;
  let fire: (type: string, url?: string) => boolean;

  beforeEach(() => {
    useConfig({ CV_WEB_HOST: 'https://app.example' });
    opened = 0;
    window.shell = {
      browser: {
        open: (): BrowserWindow => {
          opened++;
          const listeners: Record<string, Parameters<BrowserWindow['addEventListener']>[1]> = {};
          fire = (type, url = '') => {
            let went = false;
            listeners[type]?.({ url }, () => (went = true));
            return went;
          };
          return {
            addEventListener: (type, listener) => (listeners[type] = listener),
            close: () => fire('exit'),
          };
        },
      },
    } as unknown as Shell;
    service = new InAppBrowserService();
    closed = [];
    service.getInAppBrowserClosed$().subscribe((address) => closed.push(address));
  });

  afterEach(() => delete window.shell);

  it('closes at the first page of the app, before it is shown, and tells it once', () => {
    service.openInAppBrowser('https://pay.example');
    service.openInAppBrowser('https://other.example');
    expect(opened).toBe(1);
    expect(fire('beforeload', 'https://pay.example/3ds')).toBe(true);
    expect(fire('beforeload', 'https://app.example/#/payment?token=1')).toBe(false);
    expect(closed).toEqual(['https://app.example/#/payment?token=1']);
    service.openInAppBrowser('https://pay.example');
    expect(opened).toBe(2);
  });

  it.each([
    'https://app.example.evil.tld/#/payment',
    'https://app.example@evil.tld/',
    'about:blank',
  ])('stays open at %s', (address) => {
    service.openInAppBrowser('https://pay.example');
    fire('loadstart', address);
    expect(closed).toEqual([]);
  });

  it('tells null when the person closes it', () => {
    service.openInAppBrowser('https://pay.example');
    fire('exit');
    expect(closed).toEqual([null]);
  });

  it('leaves the end to a caller who wants to decide it', () => {
    const handlers = {
      loadStartEventHandler: ({ url }: { url: string }) => /done=(\w+)/.exec(url)?.[1],
      exitEventHandler: () => 'left',
    };
    service.openInAppBrowser('https://pay.example', [], handlers);
    fire('loadstart', 'https://app.example/#/payment');
    expect(closed).toEqual([]);
    fire('loadstart', 'https://pay.example/?done=yes');
    service.openInAppBrowser('https://pay.example', [], handlers);
    fire('exit');
    expect(closed).toEqual(['yes', 'left']);
  });
});
