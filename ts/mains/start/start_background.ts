/*
 * Starts the work that goes on behind the main window after the inbox has opened. It first
 * registers timers, which run on their own schedule, and then walks through a chain of steps where
 * the order matters. Steps that are awaited hold back those below them, while steps marked with
 * void run alongside. New messages are polled for only after the work of the last run has been
 * taken up again. The helpers below serve single steps of that chain, apart from the payments
 * helper, which two timers and an event share.
 */
import { resumeConfirmedDeletion } from '../../account/confirmed_deletion';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { goOnRinging } from '../../messaging/calls/call_engine';
import { startPollingCommunities } from '../../messaging/communities/polling/start_polling';
import { updateAllPreviews, updateLastMessage } from '../../messaging/conversations/last_message';
import { ConvoHub } from '../../messaging/conversations/registry';
import { AvatarMigrate } from '../../messaging/jobs/avatar_migration';
import { AvatarReupload } from '../../messaging/jobs/avatar_renewal';
import { UserSync } from '../../messaging/jobs/user_sync';
import { pollOurselves, startSwarmPolling } from '../../messaging/receiving/polling/poll_cycle';
import { runUnsupportedMessageMaintenance } from '../../messaging/receiving/unsupported/replay';
import { MessageQueue } from '../../messaging/sending/queue/message_queue';
import { sendInterruptedMessages } from '../../messaging/sending/resume_sending';
import { SnodePool } from '../../network/nodes/snode_pool';
import { listen } from '../../shared/events';
import { loadDefaultRooms } from '../../store/communities/default_rooms';
import { networkDataActions } from '../../store/network/network_data';
import type { InboxDispatch } from '../../store/store';
import { DURATION } from '../../util/constants';
import { attempt } from './attempt';
import { goOnWhereTheLastRunEnded } from './last_run';
import { startPeriodicWork } from './periodic_work';

/** The background tasks start after these delays, so that they do not slow down the user's first requests. */
const RESEND_DELAY = 3 * DURATION.SECONDS;
const MAINTENANCE_DELAY = 10 * DURATION.SECONDS;
const COMMUNITIES_DELAY = 10 * DURATION.SECONDS;
const FIRST_PUSH_DELAY = 20 * DURATION.SECONDS;
const PAYMENTS_DELAY = 30 * DURATION.SECONDS;
const PAYMENTS_PERIOD = 10 * DURATION.MINUTES;
const AVATAR_MIGRATION_DELAY = DURATION.MINUTES;

/** Starts all background work of the main window. */
export async function startBackgroundWork(dispatch: InboxDispatch): Promise<void> {
  startPeriodicWork();
  // Returns at once, so the steps below do not wait for these three seconds. The same holds for
  // the other timers.
  setTimeout(() => {
    MessageQueue.use().processAllPending();
    void attempt('send interrupted messages', sendInterruptedMessages);
  }, RESEND_DELAY);
  setTimeout(runUnsupportedMessageMaintenance, MAINTENANCE_DELAY);
  // An interval fires for the first time after a full period, here an hour. The timeout above
  // therefore provides the first run, ten seconds after the start.
  setInterval(runUnsupportedMessageMaintenance, DURATION.HOURS);
  // The arrow function delays the call of attempt until the timer fires. Passing the result of
  // attempt directly would start polling now.
  setTimeout(() => attempt('poll the communities', startPollingCommunities), COMMUNITIES_DELAY);
  setTimeout(
    () => attempt('push our configuration', UserSync.queueNewJobIfNeeded),
    FIRST_PUSH_DELAY,
  );
  // Continue open payments even if the user does not open the wallet.
  setTimeout(goOnWithPayments, PAYMENTS_DELAY);
  // The runs come 30 seconds after the start, then after 10 minutes, 20 minutes and so on, and
  // also at each sign-in.
  setInterval(goOnWithPayments, PAYMENTS_PERIOD);
  listen('signedIn', goOnWithPayments);
  setTimeout(AvatarMigrate.scheduleAllAvatarMigrateJobs, AVATAR_MIGRATION_DELAY);
  void attempt('delete unused files', () => Data.cleanupOrphanedAttachments());
  // Awaited, because the steps below, above all polling, are to begin only when this has finished.
  await goOnWhereTheLastRunEnded();
  void attempt('update the previews of chats', updateAllPreviews);
  void attempt('resume a ringing call', () => goOnRinging(pollOurselves));
  await attempt('renew our picture on the server', AvatarReupload.addAvatarReuploadJob);
  await attempt('update the previews of groups', regenerateLastMessagesGroupsCommunities);
  // Don't wait for the answer, because a node may hang. Until then, polling uses the nodes that were stored in the
  // last run.
  void attempt('look up our swarm', () =>
    SnodePool.getFreshSwarmFor(UserUtils.getOurPubKeyStrFromCache()),
  );
  resumeConfirmedDeletion();
  dispatch(networkDataActions.fetchInfoFromVessServer());
  void dispatch(loadDefaultRooms());
  // Comes after both awaited steps above, so renewing the picture and the previews delays the
  // first poll.
  await attempt('poll for new messages', () => startSwarmPolling());
  await attempt('update our own chat', triggerSyncIfNeeded);
  await attempt('show the appeal for donations', async () => {
    const { handleTriggeredCTAs } = await import(
      '../../screens/actions/call_to_action/call_to_action'
    );
    await handleTriggeredCTAs();
  });
}

function goOnWithPayments(): Promise<void> {
  return attempt('continue open payments', async () => {
    // Loads the module only when payments are first due. Later runs get the same module from the
    // cache.
    const { resumeOpenPayments } = await import('../../account/payments/resume_payments');
    await resumeOpenPayments();
  });
}

async function triggerSyncIfNeeded(): Promise<void> {
  // Throws if there is no chat with ourselves yet, so that chat must exist before this step.
  const us = ConvoHub.use().getOrThrow(UserUtils.getOurPubKeyStrFromCache());
  await us.setDidApproveMe(true);
  await us.setIsApproved(true);
  // Without this mark, no job is queued here. The timer that pushes our configuration does not
  // look at the mark.
  if (Storage.get(SettingsKey.hasSyncedInitialConfigurationItem)) {
    await UserSync.queueNewJobIfNeeded();
  }
}

/**
 * Updates the previews of all groups and communities in the chat list. Runs once per installation, because
 * older versions stored previews in another format.
 */
async function regenerateLastMessagesGroupsCommunities(): Promise<void> {
  if (Storage.getBoolOr(SettingsKey.lastMessageGroupsRegenerated, false)) return;
  for (const convo of ConvoHub.use().getConversations()) {
    if (convo.isClosedGroupV2() || convo.isOpenGroupV2()) updateLastMessage(convo);
  }
  // Stored after the loop, so that an error thrown in it leaves the mark unset and the next start
  // tries again.
  await Storage.put(SettingsKey.lastMessageGroupsRegenerated, true);
}
