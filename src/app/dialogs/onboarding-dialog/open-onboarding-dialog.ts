import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

/** Welcomes new customers of one tenant. Whether they have seen it, the opener knows. */
export function openOnboardingDialogTUMO(
  dialogs: DialogService,
  config: DialogConfig<object> = {},
): DialogReference<'confirm'> | null {
  return dialogs.open('onboarding-dialog', config, () =>
    import('./onboarding-dialog').then((m) => m.OnboardingDialogComponent),
  );
}
