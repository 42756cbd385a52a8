import { Data } from '../../data/data';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';

/** All that the group's swarm holds comes again. */
export async function resetLastHashesForConversation(groupPk: GroupPubkeyType): Promise<void> {
  await getSwarmPollingInstance().resetLastHashesForConversation(groupPk);
  await Data.emptySeenMessageHashesForConversation(groupPk);
}
