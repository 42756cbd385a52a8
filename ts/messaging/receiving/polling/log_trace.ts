import { getFeatureFlag } from '../../../util/feature_flags';
import { log } from '../../../util/logger';

/** Logs a step of a poll. There are many every few seconds, so they are only logged with a debug flag. */
export function logTrace(text: string): void {
  if (getFeatureFlag('debugSwarmPolling')) log.info(`SwarmPolling: ${text}`);
}
