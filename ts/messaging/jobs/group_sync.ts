/** Uploads the changes of groups in the background. */

import { isSignInByLinking } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime } from '../../util/promise';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { ConvoHub } from '../conversations/registry';
import { StoredMessages } from '../messages/stored_messages';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';
import { pushChangesToGroupSwarmIfNeeded } from './push_group';
import { allFailedToSentGroupControlMessagesToRetry } from './resend_group_updates';
import { getDelayOfNextRun } from './run_spacing';
import { runners } from './runner';

/**
 * Used twice: as the pause after a failed attempt, and as the spacing that `queueNewJob` asks for
 * between two runs for the same group.
 */
const SPACING = 15 * DURATION.SECONDS;

/**
 * Maps a group to the time when its latest attempt ended, by the computer's clock. This is kept in
 * memory only, so after a restart a group has no entry until its first attempt ends.
 */
const lastRuns = new Map<string, number>();

class GroupSyncJob extends PersistedJob {
  constructor(input: JobInput & { identifier: string }) {
    const constants = { jobType: 'GroupSyncJobType', delayBetweenRetries: SPACING, maxAttempts: 2 };
    super(makeJobRecord(input, {}, constants));
  }

  /**
   * The identifier is the group's key. One waiting job per group is enough, because `run` uploads
   * whatever is pending when it starts.
   */
  addJobCheck(waiting: JobRecord[]) {
    return this.addJobCheckSameTypeAndIdentifierPresent(waiting);
  }

  getJobTimeoutMs = () => 20 * DURATION.SECONDS;

  protected async run(): Promise<RunJobResult> {
    const start = performance.now();
    const groupPk = this.persistedData.identifier;
    try {
      if (!PubKey.is03Pubkey(groupPk)) return RunJobResult.PermanentFailure;
      if (!ConvoHub.use().get(UserUtils.getOurPubKeyStrFromCache())) {
        log.warn('did not find our own conversation');
        return RunJobResult.PermanentFailure;
      }
      await allFailedToSentGroupControlMessagesToRetry(groupPk);
      // The `await` matters: without it, a rejected upload would bypass the `catch`, and `finally`
      // would record the end of the run too early.
      return await GroupSync.pushChangesToGroupSwarmIfNeeded({ groupPk });
    } catch (error) {
      log.warn('GroupSyncJob failed with', (error as Error).message);
      return RunJobResult.RetryJobIfPossible;
    } finally {
      // Also reached after failures and early returns, so a failed attempt counts for the spacing
      // of the next job just as a successful one does.
      lastRuns.set(groupPk, Date.now());
      log.debug(`GroupSyncJob run() took ${Math.round(performance.now() - start)}ms`);
    }
  }
}

export const GroupSync = {
  GroupSyncJob,
  pushChangesToGroupSwarmIfNeeded,
  queueNewJobIfNeeded: (groupPk: GroupPubkeyType) =>
    allowOnlyOneAtATime(`GroupSyncJob-oneAtAtTime-${groupPk}`, () => queueNewJob(groupPk)),
  /**
   * Adds a job if the group has changes to upload. Adds none otherwise, because each job is written to the
   * disk. Call it after every poll.
   */
  async queueNewJobIfChanged(groupPk: GroupPubkeyType): Promise<void> {
    // Failed notices count as well, because the job resends them before it uploads the
    // configuration. They are looked up only if the configuration itself has nothing to upload.
    const isWaiting =
      (await MetaGroupWrapperActions.needsPush(groupPk)) ||
      (await StoredMessages.fetchAllGroupUpdateFailedMessage(groupPk)).length > 0;
    if (isWaiting) await GroupSync.queueNewJobIfNeeded(groupPk);
  },
};

async function queueNewJob(groupPk: GroupPubkeyType): Promise<void> {
  if (isSignInByLinking()) {
    log.info(`NOT Scheduling GroupSyncJob for ${groupPk} as we are linking a device`);
    return;
  }
  const delay = getDelayOfNextRun(lastRuns.get(groupPk), {
    spacing: SPACING,
    usualDelay: DURATION.SECONDS,
  });
  await runners.groupSyncRunner.addJob(
    new GroupSyncJob({ identifier: groupPk, nextAttemptTimestamp: Date.now() + delay }),
  );
}
