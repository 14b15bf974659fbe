import { booleanAttribute, Component, input, output } from '@angular/core';
import backIcon from '@material-symbols/svg-400/outlined/chevron_left.svg';

import { Icon } from '../icon/icon';

/** Back and next at the bottom of the screen. */
@Component({
  selector: 'app-flow-navbar',
  imports: [Icon],
  templateUrl: './flow-navbar.html',
  styleUrl: './flow-navbar.scss',
  host: { class: 'flow_navbar' },
})
export class FlowNavbarComponent {
  readonly backButtonLabel = input('Back');
  readonly nextButtonLabel = input('Next');
  /** Greyed, but it keeps the focus; whoever listens decides what a click means then. */
  readonly nextButtonDisabled = input(false, { transform: booleanAttribute });
  readonly nextButtonHidden = input(false, { transform: booleanAttribute });
  readonly showBackButton = input(true, { transform: booleanAttribute });
  readonly showNextButton = input(true, { transform: booleanAttribute });

  readonly backClicked = output<void>();
  readonly nextClicked = output<void>();

  protected readonly backIcon = backIcon;

  /** The second half of a double tap would act on the step that has just come. */
  protected isFirstTap(event: MouseEvent): boolean {
    return event.detail < 2;
  }
}
