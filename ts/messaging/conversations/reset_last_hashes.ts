import { Data } from '../../data/data';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { swarmProgress } from '../receiving/polling/swarm_progress';

/** Makes the next poll fetch everything from the group's swarm again. */
export async function resetLastHashesForConversation(groupPk: GroupPubkeyType): Promise<void> {
  await swarmProgress.resetLastHashesForConversation(groupPk);
  await Data.emptySeenMessageHashesForConversation(groupPk);
}
