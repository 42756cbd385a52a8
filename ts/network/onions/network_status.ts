/**
 * What the network code tells the screens: whether the network answers, and which onion paths there
 * are. The store opens this door when it exists; until then the status is kept here.
 */
import isEqual from 'lodash/isEqual.js';

/** Nodes in hop order, the guard first. */
export type ShownPath = Array<{ ip: string }>;

export interface NetworkStatus {
  isOnline: boolean;
  snodePaths: ShownPath[];
}

export interface NetworkStatusKeeper {
  read(): NetworkStatus;
  updateIsOnline(isOnline: boolean): void;
  updateOnionPaths(paths: ShownPath[]): void;
}

let keeper: NetworkStatusKeeper = makeKeeper();

/** The keeper starts with what is known already. */
export function openNetworkStatus(newKeeper: NetworkStatusKeeper): void {
  const { isOnline, snodePaths } = keeper.read();
  keeper = newKeeper;
  publishIsOnline(isOnline);
  publishOnionPaths(snodePaths);
}

/** For everybody who has to know before a message is sent or a server asked. */
export function isNetworkOnline(): boolean {
  return keeper.read().isOnline;
}

/** Answers whether that was news. */
export function publishIsOnline(isOnline: boolean): boolean {
  if (keeper.read().isOnline === isOnline) return false;
  keeper.updateIsOnline(isOnline);
  return true;
}

export function publishOnionPaths(paths: ShownPath[]): void {
  if (!isEqual(keeper.read().snodePaths, paths)) keeper.updateOnionPaths(paths);
}

function makeKeeper(): NetworkStatusKeeper {
  const status: NetworkStatus = { isOnline: false, snodePaths: [] };
  return {
    read: () => status,
    updateIsOnline(isOnline) {
      status.isOnline = isOnline;
    },
    updateOnionPaths(snodePaths) {
      status.snodePaths = snodePaths;
    },
  };
}
