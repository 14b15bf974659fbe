/** The web app's own version: sent with every request and shown on the about screen. */
export const FRONTEND_VERSION = '1.0.0';
