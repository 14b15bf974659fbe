import { Component, effect, inject, input, OnInit, output, viewChild } from '@angular/core';
import { Observable, of } from 'rxjs';

import { Offers } from '../../core/config/offers';
import { NavService } from '../../core/nav/nav.service';
import { TextPipe } from '../../core/text/text.pipe';
import { AccountDataModifiableComponent } from './account-data-modifiable';
import { AccountDataReadonlyComponent } from './account-data-readonly';

/** Who the customer is: a page of the account, and a step on the way to a complete one. */
@Component({
  selector: 'app-account-data',
  imports: [AccountDataModifiableComponent, AccountDataReadonlyComponent],
  template: `
    @if (isReadonly) {
      <app-account-data-readonly />
    } @else {
      <app-account-data-modifiable
        [completeRegistrationProcess]="isCompleteRegistrationProcess()"
        (userFormValidation)="userFormValidation.emit($event)"
      />
    }
  `,
  host: { '[class.page]': '!isCompleteRegistrationProcess()' },
})
export default class AccountDataComponent implements OnInit {
  private readonly nav = inject(NavService);
  private readonly text = inject(TextPipe);

  /** As a step of the registration flow it sets no title and saves when the customer goes on. */
  readonly isCompleteRegistrationProcess = input(false);
  /** Whether the customer can go on with these data. */
  readonly userFormValidation = output<boolean>();

  protected readonly isReadonly = !Offers.ownData();
  private readonly form = viewChild(AccountDataModifiableComponent);

  constructor() {
    effect(() => {
      if (this.isCompleteRegistrationProcess()) return;
      this.nav.setPageTitle(this.text.transform('ACCOUNT_DATA_PAGE_TITLE', 'Persönliche Daten'));
    });
  }

  ngOnInit(): void {
    // The identity provider has seen to it that nothing is missing.
    if (this.isReadonly) this.userFormValidation.emit(true);
    if (this.isCompleteRegistrationProcess()) return;
    this.nav.setShowBackButton(true);
    this.nav.hideBottomNavBar();
    this.nav.allowScrollTopButton(false);
  }

  /** Whether there is something to save. */
  hasChanges(): boolean {
    return !!this.form()?.hasChanges();
  }

  showMistakes(): void {
    this.form()?.showMistakes();
  }

  /** Answers once when all is saved, and fails when it isn't: the page has then said why. */
  onSaveUserProfile(): Observable<void> {
    return this.form()?.updateUser$() ?? of(undefined);
  }
}
