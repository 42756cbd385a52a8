import { Data } from '../../data/data';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';

/** Makes the next poll fetch everything from the group's swarm again. */
export async function resetLastHashesForConversation(groupPk: GroupPubkeyType): Promise<void> {
  await getSwarmPollingInstance().resetLastHashesForConversation(groupPk);
  await Data.emptySeenMessageHashesForConversation(groupPk);
}
