import { Component, computed, inject, input, output } from '@angular/core';

import { PaymentMethod } from '../../backend/payment/payment';
import { PaymentService } from '../../backend/payment/payment.service';
import { IconStatus } from '../../core/status/icon-status';
import { TextPipe } from '../../core/text/text.pipe';
import { LabeledSelectionItemComponent } from '../../ui-kit/labeled-selection-item/labeled-selection-item';

@Component({
  selector: 'app-logpay-paymethod-card',
  imports: [LabeledSelectionItemComponent],
  template: `
    <app-labeled-selection-item
      iconSize="x-large"
      [icon]="item().icon"
      [label]="item().label"
      [sublabel]="item().subLabel"
      [hasSubmenu]="hasSubmenu()"
      [clickable]="hasSubmenu()"
      [status]="item().status"
      (itemClicked)="paymentClicked.emit()"
    />
  `,
})
export class LogpayPaymethodCardComponent {
  private readonly payments = inject(PaymentService);
  private readonly text = inject(TextPipe);

  readonly paymentMethod = input.required<PaymentMethod>();
  readonly hasSubmenu = input(true);
  readonly paymentClicked = output<void>();

  protected readonly item = computed(() => {
    const method = this.paymentMethod();
    return {
      icon: this.payments.getIconPath(method),
      label: this.payments.getLabel(method),
      subLabel: method.paymentType === 'PREPAY' ? '' : this.payments.getSubLabel(method, 0),
      status: method.isFavorite
        ? {
            status: IconStatus.favorite,
            title: this.text.transform('PAYMENT_FAVOURITES', 'Favorisiert'),
          }
        : undefined,
    };
  });
}
