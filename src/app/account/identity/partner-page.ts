import { IdentityCheckStart } from '../../backend/profile/user-profile';
import { openOutsidePage } from '../../core/device/outside-page';

/** Opens beside the app, which waits for the result. To be called in the customer's tap. */
export function openPartnerPage({ redirectUrl }: IdentityCheckStart): void {
  if (redirectUrl) openOutsidePage(redirectUrl);
}
