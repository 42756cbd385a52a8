/*
 * Runs a fixed series of repairs one after another. Each is wrapped in `attempt`, so a failing
 * step is logged and the next still runs. The job runners start before the groups are loaded, and
 * get a promise that a later step resolves once that loading has ended.
 */
import { uploadDeletedCopy } from '../../account/swarm_copy';
import { mergeKnownChats } from '../../messaging/communities/find_contacts';
import { takeBackUnansweredReactions } from '../../messaging/communities/reactions/post_reaction';
import { loadGroupDumpsAndCleanup } from '../../messaging/config_sync/group_objects';
import { applyWhatWasMerged } from '../../messaging/config_sync/merge';
import { writeMissedEdits } from '../../messaging/config_sync/missed_edits';
import { failBrokenOffInteractions } from '../../messaging/conversations/interactions';
import { loadMetaDumpsFromDB } from '../../messaging/groups/loaded_groups';
import { getGroupsBeingLeft } from '../../messaging/jobs/group_work';
import { startGroupJobRunners, startJobRunners } from '../../messaging/jobs/start_runners';
import { loadGroupIds } from '../../messaging/receiving/polling/poll_cycle';
import { failStatusesWithoutJob } from '../../messaging/statuses/send';
import { attempt } from './attempt';

/**
 * Finishes or undoes what was interrupted when the application last ended. Runs before new messages arrive.
 */
export async function goOnWhereTheLastRunEnded(): Promise<void> {
  let allowGroupChanges = () => {};
  // The executor runs at once, so `allowGroupChanges` is the real resolver before the first step
  // begins.
  const areGroupsLoaded = new Promise<void>(resolve => {
    allowGroupChanges = resolve;
  });
  await attempt('undo unconfirmed reactions in communities', takeBackUnansweredReactions);
  await attempt('load the jobs of the last run', async () => {
    // This must return without waiting for `areGroupsLoaded` itself: the promise resolves only in
    // a later step, which would then never begin.
    await startJobRunners(areGroupsLoaded);
    failStatusesWithoutJob();
  });
  await attempt('mark interrupted actions as failed', () =>
    failBrokenOffInteractions(getGroupsBeingLeft()),
  );
  await attempt('load the groups and start their jobs', async () => {
    try {
      await loadMetaDumpsFromDB(await loadGroupDumpsAndCleanup());
    } finally {
      // Also runs if loading has failed, since otherwise work that waits for the promise would
      // hang until the next start. The error still leaves the block, so the group job runners
      // below are not started then.
      allowGroupChanges();
      // Load the group ids before unsent messages and jobs resume: these poll their group first, and need its
      // id.
      loadGroupIds();
    }
    await startGroupJobRunners();
  });
  await attempt('merge chats with the same person', mergeKnownChats);
  await attempt('upload our configuration after a failed deletion', uploadDeletedCopy);
  await attempt('write missed edits to our configuration', writeMissedEdits);
  await attempt('apply the merged configuration', applyWhatWasMerged);
}
