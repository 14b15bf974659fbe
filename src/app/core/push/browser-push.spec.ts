import { TestBed } from '@angular/core/testing';
import { SwPush } from '@angular/service-worker';
import { firstValueFrom } from 'rxjs';

import { useConfig } from '../config/testing';
import { ServiceWorkerService } from '../start/service-worker.service';
import { BrowserPush } from './browser-push';

describe('BrowserPush', () => {
  it('replaces a subscription for the previous key', async () => {
    let subscribedKey = 'previous-key';
    const push = {
      requestSubscription({ serverPublicKey: key }) {
        if (subscribedKey && subscribedKey !== key) {
          return Promise.reject(new DOMException('another key', 'InvalidStateError'));
        }
        subscribedKey = key;
        const subscription = { endpoint: `https://push.example/${key}`, getKey: () => null };
        return Promise.resolve(subscription as unknown as PushSubscription);
      },
      unsubscribe() {
        subscribedKey = '';
        return Promise.resolve();
      },
    } as Partial<SwPush>;
    const start = () => Promise.resolve({ get: () => push });
    useConfig({ PUSH_SERVER_KEY: 'new-key' });
    TestBed.configureTestingModule({
      providers: [{ provide: ServiceWorkerService, useValue: { start } }],
    });
    const { endpoint } = await firstValueFrom(TestBed.inject(BrowserPush).register());
    expect(endpoint).toBe('https://push.example/new-key');
  });
});
