import { inject, Injectable } from '@angular/core';

import { AccountScope } from '../../core/account/account-scope';
import { LocalStorageService } from '../../core/storage/local-storage.service';

const KEY = 'TICKET_ORDER_WITHOUT_ANSWER/';
/** By then every ticket has turned up, and the next purchase is a new wish. */
const LONGEST_DOUBT = 10 * 60_000;

export interface OpenOrder {
  readonly orderId: string;
  /** What was ordered, as text. */
  readonly wish: string;
  readonly ticketName: string;
  /** When it went out, in epoch milliseconds. */
  readonly since: number;
}

/**
 * An order of which nobody knows how it ended. Kept on the device, since the app may be closed
 * while it waits.
 */
@Injectable({ providedIn: 'root' })
export class OpenOrderStore {
  private readonly account = inject(AccountScope);
  private readonly storage = inject(LocalStorageService);
  /** Where the device takes nothing more. */
  private last: { readonly key: string; readonly order: OpenOrder } | null = null;

  get(): OpenOrder | null {
    const key = this.key();
    const own = this.last?.key === key ? this.last.order : null;
    const order = own ?? this.storage.getParsedItem<OpenOrder>(key);
    const isOpen = !!order?.orderId && Math.abs(Date.now() - order.since) < LONGEST_DOUBT;
    return isOpen ? order : null;
  }

  set(order: OpenOrder): void {
    const key = this.key();
    this.last = { key, order };
    this.storage.trySetItem(key, JSON.stringify(order));
  }

  clear(): void {
    // A visitor who has ordered may have signed in since.
    this.storage.removeItem(this.last?.key ?? this.key());
    this.last = null;
  }

  private key(): string {
    return KEY + (this.account.userId() ?? '');
  }
}
