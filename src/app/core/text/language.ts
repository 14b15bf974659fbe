/** What the app speaks. Its texts come from the platform, its days and months from the date library. */
export const Language = { DE: 'de', EN: 'en', NL: 'nl', FR: 'fr' } as const;
export type Language = (typeof Language)[keyof typeof Language];
