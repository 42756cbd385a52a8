/** Whether the network answers, and which onion paths there are. */
import isEqual from 'lodash/isEqual.js';
import { listen, type ShownPath, tell } from '../../shared/events';

let isOnline = false;
let isGone = false;
let outageReports = 0;
let onionPaths: ShownPath[] = [];

export function isNetworkOnline(): boolean {
  return isOnline;
}

/**
 * Call this before a request. If the request fails, the returned function tells whether there is no network.
 * Outages that were reported earlier don't count, since they may be over.
 */
export function watchForOutage(): () => boolean {
  const reportsBefore = outageReports;
  return () => isGone && outageReports > reportsBefore;
}

/** Resolves when there is a network, at once if there is one already. */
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

/** Returns the current status, for new listeners of `networkStatusChanged`. */
export function getNetworkStatus() {
  return { isOnline, onionPaths };
}

/**
 * Stores whether there is a network, and returns true if that has changed. `isSure` is false if perhaps only
 * the host of the last request can't be reached.
 */
export function publishIsOnline(isOnlineNow: boolean, isSure = true): boolean {
  isGone = !isOnlineNow && (isGone || isSure);
  if (!isOnlineNow && isSure) outageReports += 1;
  if (isOnline === isOnlineNow) return false;
  isOnline = isOnlineNow;
  tell('networkStatusChanged', getNetworkStatus());
  return true;
}

/**
 * Call this after a failed request. If an outage is known, notes that it is still going on. Otherwise does
 * nothing, since a single failure does not prove an outage.
 */
export function confirmOutage(): void {
  if (isGone) outageReports += 1;
}

export function publishOnionPaths(paths: ShownPath[]): void {
  if (isEqual(onionPaths, paths)) return;
  onionPaths = paths;
  tell('networkStatusChanged', getNetworkStatus());
}
