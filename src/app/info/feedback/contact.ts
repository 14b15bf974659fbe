import { Component, computed, inject } from '@angular/core';
import phoneIcon from '@material-symbols/svg-400/outlined/call.svg';
import mailIcon from '@material-symbols/svg-400/outlined/mail.svg';

import { AppConfig } from '../../core/config/app-config';
import { SanitizePipe } from '../../core/formats/sanitize.pipe';
import { TextPipe } from '../../core/text/text.pipe';
import { Icon } from '../../ui-kit/icon/icon';

/** The operator's phone number and address; a tap calls or writes. */
@Component({
  selector: 'app-contact',
  imports: [Icon, SanitizePipe, TextPipe],
  template: `
    <h2 class="section-title">{{ 'FEEDBACK_CONTACT_HEADER' | text: 'Wir sind für Dich da' }}</h2>
    <p
      class="secondary"
      [innerHTML]="'FEEDBACK_CONTACT_SUB_HEADER' | text: 'Service-Hotline' | sanitize"
    ></p>
    <ul class="rows">
      @if (hotlinePhoneNumber(); as number) {
        <li>
          <a class="row" [href]="'tel:' + number">
            <app-icon [svg]="icons.phoneIcon" />{{ number }}
          </a>
        </li>
      }
      @if (hotlineEmailAddress(); as address) {
        <li>
          <a class="row" [href]="'mailto:' + address">
            <app-icon [svg]="icons.mailIcon" /><span>{{ address }}</span>
          </a>
        </li>
      }
    </ul>
  `,
  styles: `
    p {
      margin: 0 0 8px;
    }
    .row {
      font-weight: 600;
      text-decoration: none;
    }
    span {
      min-inline-size: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class ContactComponent {
  private readonly text = inject(TextPipe);

  protected readonly hotlinePhoneNumber = computed(() =>
    this.text.transform('FRONTEND_CONFIG_HOTLINE_PHONE_NUMBER', AppConfig.HOTLINE_PHONE_NUMBER),
  );
  protected readonly hotlineEmailAddress = computed(() =>
    this.text.transform('FRONTEND_CONFIG_HOTLINE_EMAIL_ADDRESS', AppConfig.HOTLINE_EMAIL_ADDRESS),
  );
  protected readonly icons = { mailIcon, phoneIcon };
}
