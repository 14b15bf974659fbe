import { platformDefaults, Settings } from '../../../tenants/platform-defaults';
import { tenant } from '../../../tenants/tenant';

/** How this build runs. */
export const BuildFlags: { readonly production: boolean; readonly cordova: boolean } = {
  production: PRODUCTION,
  cordova: CORDOVA,
};

/** The tenant's settings, fixed by the build: the platform's defaults with the tenant's overrides. */
export const AppConfig: Settings = { ...platformDefaults, ...tenant };
