import { AppConfig, BuildFlags } from './app-config';

/**
 * What this installation offers, each from all settings that have a say in it. Whoever leads somewhere
 * (a tab, a menu, a row, a guard, a step of a flow) asks here, so that none leads to what isn't there.
 * The home screen's modes are in `ZenModeUtils`.
 */
export const Offers = {
  /** Tickets are sold. Without a shop customers still have those of their journeys or of former times. */
  ticketShop: () => AppConfig.SHOW_TICKETSHOP_SCREEN,
  /** Rides by checking in and out: they need the phone's shell. */
  eTarif: () => AppConfig.CIBO_ENABLED && BuildFlags.cordova,
  /** Where a customer finds his tickets, or buys some. */
  ticketPage: () => (Offers.ticketShop() ? '/ticketshop' : '/tickets'),

  /** Tabs and menu lead to what is booked; otherwise the account does. The same with tickets. */
  bookingsInNav: () => AppConfig.SHOW_BOOKING_ON_NAV,
  ticketsInNav: () => AppConfig.HAS_TICKET_NAVIGATION,
  costsAndTariffs: () => AppConfig.SHOW_COST_CONTROL_AND_TARIFF_SCREEN,
  tariffs: () => AppConfig.HAS_TARIF && Offers.costsAndTariffs(),
  coupons: () => AppConfig.SHOW_COUPONS_SCREEN,

  /** Customers pay through the app. Otherwise none is asked for a way to pay. */
  paymentMethods: () => AppConfig.HAS_PAYMENT_METHOD,
  /** The customer has a way to pay, or needs none. */
  canPay: (session?: { readonly paymentMethod?: string | null } | null) =>
    !!session?.paymentMethod || !Offers.paymentMethods(),

  /** The platform itself knows the customers' passwords; otherwise an identity provider does. */
  passwords: () => !AppConfig.LOGIN_WITH_OIDC,
  passwordChange: () => AppConfig.SHOW_PASSWORD_CHANGE_BUTTON && Offers.passwords(),
  /** An account for work beside the private one. An identity provider signs in one customer only. */
  secondAccount: () => AppConfig.SHOW_ADD_LOGIN_OTHER_USER_ON_ACCOUNT && Offers.passwords(),
  /** Customers change their data in the app; otherwise at the identity provider, which asks for all. */
  ownData: () => AppConfig.TENANT !== 'tumo',
};
