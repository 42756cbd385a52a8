/**
 * Polls a group right before we write to it or change it, because others may have changed it since the last
 * poll.
 */
import { networkTimings } from '../../network/network_timings';
import { listen } from '../../shared/events';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { DURATION, SWARM_POLLING_TIMEOUT } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { waitForReceiving } from '../receiving/receiving_work';

const LONGEST_POLL = 5 * DURATION.SECONDS;

let poll: ((groupPk: GroupPubkeyType) => Promise<void>) | undefined;

// After the network was lost, our copies of the groups may be outdated. Poll each group before sending to it.
listen('networkStatusChanged', ({ isOnline }) => {
  if (isOnline) return;
  for (const entry of getSwarmPollingInstance().getTrackedGroups()) entry.hasAnswered = false;
});

/** Injects the function that polls a group. Importing it would be circular. */
export function setWayToPollGroup(way: typeof poll): void {
  poll = way;
}

/**
 * Polls the group, unless it was polled just now. Call it before writing to the group or changing it. With an
 * old key, new members could not read our message. With an old list of members, we might promote somebody who
 * has been removed.
 */
export async function pollGroupIfNeeded(groupPk: GroupPubkeyType): Promise<void> {
  const entry = findEntry(groupPk);
  const sinceLastPoll = Date.now() - (entry?.lastPolledTimestamp ?? 0);
  const isFresh =
    entry?.hasAnswered && sinceLastPoll >= 0 && sinceLastPoll < 2 * SWARM_POLLING_TIMEOUT.ACTIVE;
  if (!entry || isFresh || !poll) return;
  // Right after we have joined, the group's key is still missing, and nothing can be sent without it.
  const hasKey = (await MetaGroupWrapperActions.keyGetAll(groupPk).catch(() => [])).length > 0;
  const longestPoll = hasKey ? LONGEST_POLL : networkTimings.actionPatience;
  await timeout(poll(groupPk), longestPoll).catch(error => {
    log.warn('could not poll a group before using it:', error);
  });
}

/** Polls the group, even if it was polled just now. Throws if no node has answered in time. */
export async function pollGroupNow(groupPk: GroupPubkeyType): Promise<void> {
  if (poll) await timeout(poll(groupPk), networkTimings.actionPatience);
  if (!findEntry(groupPk)?.hasAnswered) throw new Error('the group could not be polled');
}

/**
 * Polls the group and waits until its messages are stored. The user waits for that, so it throws if no node
 * has answered in time.
 */
export async function fetchGroupMessages(groupPk: GroupPubkeyType): Promise<void> {
  await pollGroupNow(groupPk);
  await waitForReceiving();
}

const findEntry = (groupPk: GroupPubkeyType) =>
  getSwarmPollingInstance()
    .getTrackedGroups()
    .find(({ pubkey }) => pubkey.key === groupPk);
