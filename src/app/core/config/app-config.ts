import { deployment } from '../../../tenants/deployment';
import { platformDefaults, Settings } from '../../../tenants/platform-defaults';
import { tenant } from '../../../tenants/tenant';

/** How this build runs. */
export const BuildFlags: { readonly production: boolean; readonly cordova: boolean } = {
  production: PRODUCTION,
  cordova: CORDOVA,
};

/**
 * All settings, fixed by the build: the platform's defaults, over them the tenant's overrides, over
 * both the values of the installation. Each value given takes the place of the one below it whole.
 */
export const AppConfig: Settings & Readonly<typeof deployment> = {
  ...platformDefaults,
  ...tenant,
  ...deployment,
};
