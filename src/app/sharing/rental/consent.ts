export { Consent } from '../../dialogs/consent';
