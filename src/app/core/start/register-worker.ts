import { BuildFlags } from '../config/app-config';

export const WORKER = 'ngsw-worker.js';

/** Has a service worker put the app aside for a start without network. Tells whether there is one. */
export async function registerWorker(): Promise<boolean> {
  const wanted = BuildFlags.production && !BuildFlags.cordova;
  if (!wanted || !('serviceWorker' in navigator)) return false;
  try {
    await navigator.serviceWorker.register(WORKER);
    return true;
  } catch (error) {
    console.warn('no service worker', error);
    return false;
  }
}
