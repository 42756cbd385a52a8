import { DURATION } from '../../util/constants';

/** Configuration messages expire after 30 days, so not every poll has to extend this time. */
const COOLDOWN = DURATION.HOURS;

/** When the expiry of each swarm's configuration messages was last extended. */
const lastExtensions = new Map<string, number>();

/** Decides which polls also extend the expiry of configuration messages. */
export const ConfigTtlExtensionThrottle = {
  /**
   * Returns true if the expiry of the messages was not extended in the last hour. Also returns true if the
   * clock was set back since then, because the messages might expire otherwise.
   */
  isDue(swarmKey: string, now = Date.now()): boolean {
    const last = lastExtensions.get(swarmKey);
    return last === undefined || now < last || now >= last + COOLDOWN;
  },
  recordSuccessfulExtension(swarmKey: string, now = Date.now()): void {
    lastExtensions.set(swarmKey, now);
  },
};
