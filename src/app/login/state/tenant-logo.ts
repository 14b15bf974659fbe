import { AppConfig } from '../../core/config/app-config';

/** Tenants whose app has a name and a logo of its own. */
export const APP_LOGOS: Readonly<Record<string, string>> = { kostel: 'fenwo', tumo: 'zubra' };

/** The logo of the company to which a customer gives his data. Its file is called like the tenant. */
export function tenantLogo(): string {
  const { TENANT } = AppConfig;
  return `assets/logos/${TENANT === 'dalvo' ? 'dalvo.png' : `${APP_LOGOS[TENANT] ?? TENANT}.svg`}`;
}
