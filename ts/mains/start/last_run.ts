import { uploadDeletedCopy } from '../../account/swarm_copy';
import { takeBackUnansweredReactions } from '../../messaging/communities/reactions/send_reaction';
import { loadGroupDumpsAndCleanup } from '../../messaging/config_sync/group_objects';
import { applyWhatWasMerged } from '../../messaging/config_sync/merge';
import { writeMissedEdits } from '../../messaging/config_sync/missed_edits';
import { failBrokenOffInteractions } from '../../messaging/conversations/interactions';
import { mergeKnownChats } from '../../messaging/conversations/merge_chats';
import { loadMetaDumpsFromDB } from '../../messaging/groups/loaded_groups';
import { getGroupsBeingLeft } from '../../messaging/jobs/group_work';
import { startGroupJobRunners, startJobRunners } from '../../messaging/jobs/start_runners';
import { attempt } from './attempt';

/** Finishes what the last run left, before new messages arrive. */
export async function goOnWhereTheLastRunEnded(): Promise<void> {
  await attempt('reactions that no community has answered', takeBackUnansweredReactions);
  await attempt('the jobs of the last run', startJobRunners);
  await attempt('a leave that was cut off', () => failBrokenOffInteractions(getGroupsBeingLeft()));
  await attempt('groups, and the jobs for them', async () => {
    await loadMetaDumpsFromDB(await loadGroupDumpsAndCleanup());
    startGroupJobRunners();
  });
  await attempt('chats with one person under two ids', mergeKnownChats);
  await attempt('the deletion of our configuration on the network', uploadDeletedCopy);
  await attempt('edits that our configuration has missed', writeMissedEdits);
  await attempt('what others have changed in it', applyWhatWasMerged);
}
