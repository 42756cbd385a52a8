import { getFeatureFlag } from '../../../util/feature_flags';
import { log } from '../../../util/logger';

/** The steps of a poll: there are many every few seconds, so only a debug flag turns them on. */
export function logTrace(text: string): void {
  if (getFeatureFlag('debugSwarmPolling')) log.info(`SwarmPolling: ${text}`);
}
