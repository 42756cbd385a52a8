/** Stores whether updates are active in this run. The checks themselves are started elsewhere. */
import { log } from '../../util/logger';

let isStarted = false;

export function start(): void {
  if (isStarted) return;
  isStarted = true;
  log.info('[updater] start: no auto-updates (Zelto App Desktop)');
}

export function stop(): void {
  isStarted = false;
}

export function isReadyForUpdates(): boolean {
  return isStarted;
}
