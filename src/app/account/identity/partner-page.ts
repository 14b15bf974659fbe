import { IdentityCheckStart } from '../../backend/profile/user-profile';

/** Beside the app, which waits for the result. To be called in the customer's tap. */
export function openPartnerPage({ redirectUrl }: IdentityCheckStart): void {
  if (!redirectUrl) return;
  if (CORDOVA) window.open(redirectUrl, '_system');
  else window.open(redirectUrl, '_blank', 'noopener');
}
