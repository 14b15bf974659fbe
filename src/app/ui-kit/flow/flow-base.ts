import {
  booleanAttribute,
  Directive,
  ElementRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';

import { BuildFlags } from '../../core/config/app-config';
import { DEVICE } from '../../core/device/shell';

/** What every container of steps offers. It moves only when its owner says so. */
@Directive()
export abstract class FlowContainerBase {
  readonly title = input<string | null>();
  readonly defaultBackButtonLabel = input('Back');
  readonly defaultNextButtonLabel = input('Next');
  readonly noContentPadding = input(false, { transform: booleanAttribute });
  readonly hideFlowNavBar = input(false, { transform: booleanAttribute });
  readonly hideIndicators = input(false, { transform: booleanAttribute });

  /** The place of the active step; -1 without steps. */
  readonly activeIndex = signal(0);
  readonly isIOS = BuildFlags.cordova && inject(DEVICE)?.platform === 'iOS';
}

/**
 * What every step says about itself. Unless it is active it is hidden, but stays in the page: its forms
 * keep what was typed.
 */
@Directive({
  host: {
    role: 'group',
    tabindex: '-1',
    '[attr.aria-label]': 'title()',
    '[attr.title]': 'null',
    '[hidden]': '!isActive()',
  },
})
export abstract class FlowStepBase {
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly index = input<number>();
  readonly title = input<string | null>();
  readonly backButtonLabel = input<string | null>();
  readonly nextButtonLabel = input<string | null>();
  /** To be held while a save runs, too: otherwise a second tap starts it again. */
  readonly nextDisabled = input(false, { transform: booleanAttribute });
  readonly nextHidden = input(false, { transform: booleanAttribute });
  readonly showNextButton = input(true, { transform: booleanAttribute });

  readonly back = output<void>();
  readonly next = output<void>();
  /** "Next" was pressed too early: the step may say what is missing. */
  readonly nextRefused = output<void>();

  readonly isActive = signal(false);

  setActive(isActive: boolean): void {
    this.isActive.set(isActive);
  }
}
