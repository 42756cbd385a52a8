/**
 * Keeps the latest texts that we have sent to groups. If an admin has invited somebody since our last poll of the
 * group, we have encrypted them with the older key, which the new member doesn't have. They are then sent again.
 */
import { DURATION } from '../../../util/constants';
import type { RawMessage } from '../content/raw_message';

/** Much longer than the pause between two polls of a group in which we write. */
const KEPT_FOR = DURATION.MINUTES;

let latest: Array<{ message: RawMessage; sentAt: number }> = [];

export function keepText(message: RawMessage): void {
  const now = performance.now();
  latest = latest.filter(({ sentAt }) => now - sentAt < KEPT_FOR);
  latest.push({ message, sentAt: now });
}

/** Returns the texts that were sent to this group at `time` or later, by the network's clock. */
export function findTextsSince(groupPk: string, time: number): RawMessage[] {
  return latest
    .map(({ message }) => message)
    .filter(({ device, networkTimestampCreated: at }) => device === groupPk && at >= time);
}
