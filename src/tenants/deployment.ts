/**
 * What differs from one installation to the next and belongs to no tenant table: hosts, addresses,
 * numbers, keys. A build takes them from the file that PENDO_SETTINGS names, which may set every
 * other setting too; whatever it leaves out keeps this neutral development set, which fits the local
 * platform.
 */
const developmentDeployment = {
  /** The app's own web origin, also what the phone build puts in front of its requests. */
  CV_WEB_HOST: globalThis.location?.origin ?? 'http://localhost:4200',
  /** May carry the style service's key: such an address stays outside the repository. */
  CV_MAPBOX_STYLE_URL: '/map/style.json',
  DEFAULT_MAP_CENTER_LATITUDE: 51.615,
  DEFAULT_MAP_CENTER_LONGITUDE: 10.945,
  /** Where vehicles are looked for when no part of the map is given: north, west, south, east. */
  SEARCH_WINDOW: [51.7, 10.75, 51.5, 11.15],
  /** The operator of the car parks, as the platform names it. */
  PARKING_PROVIDER: 'MPRK',
  PRIVACY_URL: 'https://pendo.example/datenschutz',
  IMPRINT_URL: 'https://pendo.example/impressum',
  TERMS_OF_USE_URL: 'https://pendo.example/nutzungsbedingungen',
  REVOCATION_URL: 'https://pendo.example/widerruf.pdf',
  /** What holds for the fare association's tickets. */
  TARIFF_RULES_URL: 'https://verbund.morlen.example/tarif',
  CAR_SHARE_URL: 'https://brenko.example/tarife',
  /** Of the partner whose cars have a tariff of their own. */
  BRENKO_TERMS_URL: 'https://brenko.example/agb',
  BRENKO_REGISTRATION_URL: 'https://brenko.example/anmeldung',
  /** An electricity supplier whose customers ride cheaper. */
  BRISKO_URL: 'https://dalvo.example/strom',
  MOBILITY_SERVICE_EMAIL_ADDRESS: 'mobilitaet@pendo.example',
  /** Where the partner's cars are booked: what stands before "/partner/dalvo" in its address. */
  BRENKO_BOOKING_HOST: '/pages/brenko',
  /** Shown in a frame above the help. */
  HELP_VIDEO_URL: '/pages/help-video',
  /** Of the company that makes the app. */
  MAKER_URL: 'https://ostrel.example',
  SURVEY_URL: 'https://pendo.example/umfrage',
  HOTLINE_PHONE_NUMBER: '+49 5555 12340',
  HOTLINE_EMAIL_ADDRESS: 'service@pendo.example',
  TERMS_OF_USE_URL_NEXTBIKE: 'https://nextbike.example/agb',
  FAQS_NEXTBIKE: 'https://nextbike.example/hilfe',
  TERMS_OF_USE_URL_TIER: 'https://tier.example/agb',
  FAQS_TIER: 'https://tier.example/hilfe',
  TERMS_OF_USE_URL_MILES: 'https://miles.example/agb',
  FAQS_MILES: 'https://miles.example/hilfe',
  TERMS_OF_USE_URL_VOI: 'https://pendo.example/impressum',
  FAQS_VOI: 'https://pendo.example/impressum',
  APP_IDS: { ANDROID: 'example.pendo', IPHONE: 'id0000000000' },
  CIBO_URL: 'https://e-tarif.example',
  /** Tells passengers about the e-tariff. */
  TARVI_URL: 'https://tarvi.example',
  /** Draws a button like PayPal's own where the operator's settings name no client id. */
  PAYPAL_STAND_IN_URL: '/pages/paypal/sdk.js',
  /** The platform's public key for web push; without one browsers get none. */
  PUSH_SERVER_KEY: '',
};

export const deployment: typeof developmentDeployment = {
  ...developmentDeployment,
  ...DEPLOYMENT,
};
