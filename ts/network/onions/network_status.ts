/** Whether the network answers, and which onion paths there are. */
import isEqual from 'lodash/isEqual.js';
import { listen, type ShownPath, tell } from '../../shared/news';

let isOnline = false;
let onionPaths: ShownPath[] = [];

/** For everybody who has to know before a message is sent or a server asked. */
export function isNetworkOnline(): boolean {
  return isOnline;
}

/** Resolves at once if the network answers already. */
export function waitForNetwork(): Promise<void> {
  if (isOnline) return Promise.resolve();
  return new Promise(resolve => {
    const stopListening = listen('networkStatusChanged', status => {
      if (!status.isOnline) return;
      stopListening();
      resolve();
    });
  });
}

/** For who starts to listen: what is known already. */
export function getNetworkStatus() {
  return { isOnline, onionPaths };
}

/** Answers whether that was news. */
export function publishIsOnline(isOnlineNow: boolean): boolean {
  if (isOnline === isOnlineNow) return false;
  isOnline = isOnlineNow;
  tell('networkStatusChanged', getNetworkStatus());
  return true;
}

export function publishOnionPaths(paths: ShownPath[]): void {
  if (isEqual(onionPaths, paths)) return;
  onionPaths = paths;
  tell('networkStatusChanged', getNetworkStatus());
}
