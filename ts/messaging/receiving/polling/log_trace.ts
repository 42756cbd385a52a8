import { getFeatureFlag } from '../../../util/feature_flags';
import { log } from '../../../util/logger';

/** Logs a step of a poll if a debug flag is set. Otherwise the log would get many lines every few seconds. */
export function logTrace(text: string): void {
  if (getFeatureFlag('debugSwarmPolling')) log.info(`SwarmPolling: ${text}`);
}
