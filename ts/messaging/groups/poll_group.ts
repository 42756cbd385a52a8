import type { GroupPubkeyType } from '../../shared/pub_key';
import { DURATION, SWARM_POLLING_TIMEOUT } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { pollOnceForKey } from '../receiving/polling/poll_key';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';

const LONGEST_POLL = 5 * DURATION.SECONDS;

/**
 * Polls the group before we write to it, unless it was polled just now. Otherwise the message might be
 * encrypted with an old key, and members who were invited since could not read it.
 */
export async function fetchNewKeys(groupPk: GroupPubkeyType): Promise<void> {
  const entry = getSwarmPollingInstance()
    .getTrackedGroups()
    .find(({ pubkey }) => pubkey.key === groupPk);
  const sinceLastPoll = Date.now() - (entry?.lastPolledTimestamp ?? 0);
  const isFresh =
    entry?.hasAnswered && sinceLastPoll >= 0 && sinceLastPoll < 2 * SWARM_POLLING_TIMEOUT.ACTIVE;
  if (!entry || isFresh) return;
  await timeout(pollOnceForKey([groupPk, 'groupv2']), LONGEST_POLL).catch(error => {
    log.warn('could not fetch new keys of a group before sending a message:', error);
  });
}
