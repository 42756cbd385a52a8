/** The list of groups to poll and how often each is polled. */
import { NetworkTime } from '../../../network/storage/network_time';
import { PubKey } from '../../../shared/pub_key';
import { DURATION, SWARM_POLLING_TIMEOUT } from '../../../util/constants';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { ConvoHub } from '../../conversations/registry';

/** If a poll returns at least this many messages, the swarm probably has more. */
const minMsgCountShouldRetry = 95;
const CALLBACK_DELAY = 2 * DURATION.SECONDS;

type FirstPollCallback = () => Promise<unknown>;

export interface GroupPollingEntry {
  pubkey: PubKey;
  /** When the group was last polled, by this computer's clock; 0 for never. */
  lastPolledTimestamp: number;
  /** False if no node has answered the last poll. */
  hasAnswered: boolean;
  callbackFirstPoll?: FirstPollCallback;
}

export class SwarmPolling {
  private groupPolling: GroupPollingEntry[] = [];

  getTrackedGroups(): readonly GroupPollingEntry[] {
    return this.groupPolling;
  }

  /**
   * From now on, polls the group regularly. Calls `callbackFirstPoll` after the first successful poll, or
   * after a short pause if the group is already polled.
   */
  addGroupId(groupPk: PubKey | string, callbackFirstPoll?: FirstPollCallback): void {
    const pubkey = PubKey.cast(groupPk);
    if (!PubKey.is03Pubkey(pubkey.key)) {
      log.warn('not polling for legacy group');
      return;
    }
    if (this.findEntry(pubkey.key)) {
      if (callbackFirstPoll) setTimeout(() => run(callbackFirstPoll), CALLBACK_DELAY);
      return;
    }
    log.info(`SwarmPolling: Swarm addGroupId: adding pubkey ${ed25519Str(pubkey.key)} to polling`);
    this.groupPolling.push({
      pubkey,
      lastPolledTimestamp: 0,
      hasAnswered: false,
      callbackFirstPoll,
    });
  }

  removePubkey(groupPk: PubKey | string, reason: string): void {
    const { key } = PubKey.cast(groupPk);
    if (!this.findEntry(key)) return;
    log.info(`SwarmPolling: removing ${ed25519Str(key)} for reason: "${reason}"`);
    this.groupPolling = this.groupPolling.filter(({ pubkey }) => pubkey.key !== key);
  }

  forgetGroups(): void {
    this.groupPolling = [];
  }

  /** Returns the pause between two polls of a group, in milliseconds. Quiet groups have longer pauses. */
  getPollingTimeout({ key }: PubKey): number {
    const activeAt = ConvoHub.use().get(key)?.getActiveAt();
    if (!activeAt) return SWARM_POLLING_TIMEOUT.INACTIVE;
    const age = NetworkTime.now() - activeAt;
    if (age <= 2 * DURATION.DAYS) return SWARM_POLLING_TIMEOUT.ACTIVE;
    return age <= DURATION.WEEKS
      ? SWARM_POLLING_TIMEOUT.MEDIUM_ACTIVE
      : SWARM_POLLING_TIMEOUT.INACTIVE;
  }

  /** Returns how many milliseconds are left until the group has to be polled, or 0 if that is now. */
  getTimeToNextPoll({
    pubkey,
    lastPolledTimestamp,
  }: Pick<GroupPollingEntry, 'pubkey' | 'lastPolledTimestamp'>): number {
    const sinceLastPoll = Date.now() - lastPolledTimestamp;
    const hasClockBeenSetBack = sinceLastPoll < 0;
    return hasClockBeenSetBack ? 0 : Math.max(this.getPollingTimeout(pubkey) - sinceLastPoll, 0);
  }

  forcePolledTimestamp(groupPk: string, timestamp: number): void {
    const entry = this.findEntry(groupPk);
    if (entry) entry.lastPolledTimestamp = timestamp;
  }

  /** Stores that no node has answered, so that the group is not polled again at once. */
  noteUnansweredPoll(groupPk: string): void {
    const entry = this.findEntry(groupPk);
    if (entry) Object.assign(entry, { lastPolledTimestamp: Date.now(), hasAnswered: false });
  }

  /**
   * Stores that the group was polled just now. If the poll has returned many messages, the group is polled
   * again without a pause. `messageCount` includes messages that were known already.
   */
  updateLastPollTimestampForPubkey(groupPk: string, messageCount: number): void {
    log.debug(
      `SwarmPolling: Polled for group${ed25519Str(groupPk)} got ${messageCount} messages back.`,
    );
    const isDueAgain = messageCount >= minMsgCountShouldRetry;
    const longestPause = SWARM_POLLING_TIMEOUT.INACTIVE + 5 * DURATION.SECONDS;
    this.forcePolledTimestamp(groupPk, Date.now() - (isDueAgain ? longestPause : 0));
    const entry = this.findEntry(groupPk);
    if (entry) entry.hasAnswered = true;
  }

  runFirstPollCallback(groupPk: string): void {
    const entry = this.findEntry(groupPk);
    if (!entry?.callbackFirstPoll) return;
    run(entry.callbackFirstPoll);
    entry.callbackFirstPoll = undefined;
  }

  private findEntry(groupPk: string): GroupPollingEntry | undefined {
    return this.groupPolling.find(({ pubkey }) => pubkey.key === groupPk);
  }
}

const poller = new SwarmPolling();

export const getSwarmPollingInstance = () => poller;

async function run(callback: FirstPollCallback): Promise<void> {
  try {
    await callback();
  } catch (error) {
    log.warn('SwarmPolling: the callback after the first poll of a group failed:', error);
  }
}
