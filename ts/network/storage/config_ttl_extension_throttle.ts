import { DURATION } from '../../util/constants';

/** Configuration messages live for 30 days, so this is more than enough. */
const COOLDOWN = DURATION.HOURS;

/** By swarm, when a node last agreed to keep its configuration messages for longer. */
const lastExtensions = new Map<string, number>();

/** Polls come every few seconds: only some of them also extend the life of what they read. */
export const ConfigTtlExtensionThrottle = {
  /** Also when the clock was set back since, or the messages might expire before it has caught up. */
  isDue(swarmKey: string, now = Date.now()): boolean {
    const last = lastExtensions.get(swarmKey);
    return last === undefined || now < last || now >= last + COOLDOWN;
  },
  recordSuccessfulExtension(swarmKey: string, now = Date.now()): void {
    lastExtensions.set(swarmKey, now);
  },
};
