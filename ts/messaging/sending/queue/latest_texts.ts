/**
 * Keeps the latest texts that we have sent to groups. If an admin has invited somebody since our last poll of the
 * group, we have encrypted them with the older key, which the new member doesn't have. They are then sent again.
 */
import { DURATION } from '../../../util/constants';
import type { RawMessage } from '../content/raw_message';

/** Much longer than the pause between two polls of a group in which we write. */
const KEPT_FOR = DURATION.MINUTES;

let latest: Array<{ message: RawMessage; startedAt: number }> = [];

/** Keeps a text that was sent. `startedAt` is when its sending began, by `performance.now()`. */
export function keepText(message: RawMessage, startedAt: number): void {
  latest = latest.filter(other => startedAt - other.startedAt < KEPT_FOR);
  latest.push({ message, startedAt });
}

/**
 * Returns the texts that were written to this group at `keyTime` or later, by the network's clock, but sent before
 * this device got the key at `mergedAt`, by `performance.now()`.
 */
export function findTextsWithOldKey(
  groupPk: string,
  keyTime: number,
  mergedAt: number,
): RawMessage[] {
  return latest
    .filter(({ startedAt }) => startedAt < mergedAt)
    .map(({ message }) => message)
    .filter(({ device, networkTimestampCreated: at }) => device === groupPk && at >= keyTime);
}
