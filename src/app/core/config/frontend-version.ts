/** The web app's own version: sent with every request and shown on the about screen. */
export { version as FRONTEND_VERSION } from '../../../../package.json';
