import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { of } from 'rxjs';

import { ShoppingCart, ShoppingCartItemType } from '../../backend/bookings/shopping-cart';
import { Sessions } from '../../backend/session/sessions';
import { JANA, useBackend } from '../../backend/testing';
import type { TicketType } from '../../backend/tickets/ticket-type';
import { useConfig } from '../../core/config/testing';
import { FAKE_DIALOGS } from '../../dialogs/testing';
import { BookingFlowShoppingCartComponent } from './flow-shopping-cart';

it('buys nothing at the full price after a coupon, even if its order has no number', async () => {
  useConfig({ ENABLE_COUPON_IN_SHOPPING_CART: true });
  const { backend, dialogs } = useBackend(FAKE_DIALOGS, provideRouter([]));
  TestBed.inject(Sessions).update(JANA);
  const cart: ShoppingCart = { items: [{ type: ShoppingCartItemType.PUBLIC_TRANSPORT, price: 9 }] };
  const fixture = TestBed.createComponent(BookingFlowShoppingCartComponent);
  for (const [name, value] of Object.entries({
    cart,
    checkout$: of(cart),
    ticket: {} as TicketType,
  }))
    fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;

  const code = page.querySelector<HTMLInputElement>('#couponCode')!;
  code.value = 'MORLEN-5';
  code.dispatchEvent(new Event('input'));
  page.querySelector('form')!.dispatchEvent(new Event('submit'));
  backend.expectOne(({ url }) => url.endsWith('bookFromCart')).flush({ couponAmount: -5 });
  dialogs.close();
  await fixture.whenStable();
  expect(page.querySelector('.now')!.textContent).toContain('4,00');

  page.querySelector<HTMLButtonElement>('.button.primary')!.click();
  backend
    .expectOne(({ url }) => url.includes('buyTicketsFromExternalCart'))
    .flush(null, { status: 404, statusText: '' });
  expect(dialogs.messages.at(-1)).toContain('konnte nicht gekauft werden');
});
