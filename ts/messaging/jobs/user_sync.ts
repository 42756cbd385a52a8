/** Uploads the changes of our configuration to our swarm, from which our other devices fetch them. */
import groupBy from 'lodash/groupBy.js';
import { isSignInByLinking } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { DeleteUserHashesFactory } from '../../network/storage/factories/delete_user_hashes_factory';
import type { UserConfigNamespace } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { StoreUserConfigSubRequest } from '../../network/storage/sub_requests/store';
import { tell } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { DURATION, TTL_DEFAULT } from '../../util/constants';
import { JobQueue } from '../../util/job_queue';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime } from '../../util/promise';
import { UserGenericWrapperActions } from '../../webworker/wrappers/user_generic';
import { logDumpForDebugging } from '../config_sync/debug_dumps';
import { isFirstMergeMissing } from '../config_sync/first_merge';
import {
  batchResultsToUserSuccessfulChange,
  pendingChangesForUs,
  type SuccessfulChange,
} from '../config_sync/pending_changes';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { requiredUserVariants, userNamespaceToVariant } from '../config_sync/user_objects';
import { ConvoHub } from '../conversations/registry';
import { sendSequence } from '../sending/message_sender';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';
import { getDelayOfNextRun } from './run_spacing';
import { runners } from './runner';

/**
 * Used as the pause between attempts, as the spacing of runs and as the interval of the check for
 * changes, so a new value affects all three.
 */
const SPACING = 5 * DURATION.SECONDS;
const USUAL_DELAY = 3 * DURATION.SECONDS;

/**
 * Undefined until a job has run since the start of the app. Failed runs count too, but uploads
 * through `pushAtOnce` don't.
 */
let lastRunAt: number | undefined;
let isFollowingChanges = false;

/**
 * The record holds no changes. They are collected when the upload begins, so a job also covers
 * those made while it was waiting.
 */
class UserSyncJob extends PersistedJob {
  constructor(input: JobInput) {
    const constants = { jobType: 'UserSyncJobType', delayBetweenRetries: SPACING, maxAttempts: 2 };
    super(makeJobRecord(input, {}, constants));
  }

  addJobCheck(waiting: JobRecord[]) {
    return this.addJobCheckSameTypePresent(waiting);
  }

  getJobTimeoutMs = () => 20 * DURATION.SECONDS;

  protected async run(): Promise<RunJobResult> {
    const start = performance.now();
    try {
      if (!ConvoHub.use().get(UserUtils.getOurPubKeyStrFromCache())) {
        log.warn('did not find our own conversation');
        return RunJobResult.PermanentFailure;
      }
      // The `await` makes `finally` run after the upload. Without it, `lastRunAt` would be the
      // time when the upload began, and the logged duration would leave the upload out.
      return await UserSync.pushChangesToUserSwarmIfNeeded();
    } finally {
      lastRunAt = Date.now();
      log.debug(`UserSyncJob run() took ${Math.round(performance.now() - start)}ms`);
    }
  }
}

export const UserSync = {
  UserSyncJob,
  pushChangesToUserSwarmIfNeeded,
  /**
   * Queues an upload of our configuration. After the first call, later changes are uploaded automatically.
   */
  queueNewJobIfNeeded: () => allowOnlyOneAtATime('UserSyncJob-oneAtAtTime', queueNewJob),
  pushAtOnce,
};

async function queueNewJob(): Promise<void> {
  if (isSignInByLinking()) {
    log.info('NOT Scheduling ConfSyncJob: as we are linking a device');
    return;
  }
  // Comes before the check for the first merge, so a call that stops there has still started the
  // timer. Once the swarm has been read, the timer queues the changes.
  followChanges();
  if (isFirstMergeMissing()) {
    log.info('NOT Scheduling ConfSyncJob: our swarm has not been read yet');
    return;
  }
  const delay = getDelayOfNextRun(lastRunAt, { spacing: SPACING, usualDelay: USUAL_DELAY });
  await runners.userSyncRunner.addJob(
    new UserSyncJob({ nextAttemptTimestamp: Date.now() + delay }),
  );
}

/**
 * Starts an upload of our configuration without the usual delay. Use it for changes that our other devices need
 * before the user writes there. If the upload fails, the next job repeats it.
 */
function pushAtOnce(): void {
  // The same two conditions as in `queueNewJob`. This way bypasses the runner, so no job is
  // stored, and a result that asks for a retry is ignored here. Only thrown errors are logged.
  if (isSignInByLinking() || isFirstMergeMissing()) return;
  pushChangesToUserSwarmIfNeeded().catch(error =>
    log.warn('could not push our configuration at once:', error),
  );
}

function followChanges(): void {
  if (isFollowingChanges) return;
  // Never reset, so there is one timer however often `queueNewJob` is called.
  isFollowingChanges = true;
  setInterval(() => {
    queueIfChanged().catch(error =>
      log.warn('could not queue a push of our configuration:', error),
    );
  }, SPACING);
}

/** Adds a job only if there are changes, because each job is written to the disk. */
async function queueIfChanged(): Promise<void> {
  // One changed object is enough for a job, since the upload collects the changes of all of them.
  const needs = await Promise.all(requiredUserVariants.map(UserGenericWrapperActions.needsPush));
  if (needs.includes(true)) await queueNewJob();
}

/** Two uploads at the same time would store the same changes twice. */
const pushes = new JobQueue();

/** Uploads our configuration. If some changes are not stored, the next run uploads them again. */
function pushChangesToUserSwarmIfNeeded(): Promise<RunJobResult> {
  return pushes.add(push);
}

/**
 * Saves the dumps, collects the changes, sends them, and then confirms what was stored. Runs go
 * through `pushes`, so a later one collects its changes after an earlier one has confirmed its
 * own.
 */
async function push(): Promise<RunJobResult> {
  const us = UserUtils.getOurPubKeyStrFromCache();
  if (!PubKey.is05Pubkey(us)) throw new Error('invalid user pubkey, not right prefix');
  // Saved before the request, so that local changes don't depend on the success of the upload to
  // get into the database.
  await saveDumpsToDb(us);
  const changes = await pendingChangesForUs();
  // Listeners are also told if there was nothing to upload, so they need not know whether a
  // request was made.
  if (changes.messages.length === 0) {
    tell('configurationPushed');
    return RunJobResult.Success;
  }
  for (const variant of requiredUserVariants) {
    await logDumpForDebugging(`push of ${variant}`, () =>
      UserGenericWrapperActions.makeDump(variant),
    );
  }
  // One object can yield several ciphertexts, and each gets its own request. For example, two
  // namespaces with one and three ciphertexts make four requests.
  const stores = changes.messages.flatMap(({ ciphertexts, namespace }) =>
    ciphertexts.map(
      encryptedData =>
        new StoreUserConfigSubRequest({
          encryptedData,
          namespace: namespace as UserConfigNamespace,
          ttlMs: TTL_DEFAULT.CONFIG_MESSAGE,
          getNow: NetworkTime.now,
        }),
    ),
  );
  const deletion = DeleteUserHashesFactory.makeUserHashesToDeleteSubRequest({
    messagesHashes: changes.allOldHashes,
  });
  // The deletion of the old messages comes after the stores of the new ones. With four stores and
  // a deletion, five results are expected below; without old hashes to delete, there may be only
  // four.
  const requests = [...stores, ...(deletion ? [deletion] : [])];
  const results = await sendSequence(us, requests);
  // Also true if there are no results at all. Nothing is confirmed then, so the changes remain
  // pending for the next attempt.
  if (results?.length !== requests.length) {
    log.info(
      `UserSyncJob: unexpected result length: expected ${requests.length} but got ${results?.length}`,
    );
    return RunJobResult.RetryJobIfPossible;
  }
  const stored = batchResultsToUserSuccessfulChange(results, changes);
  // A retry is requested only if nothing was stored. If two of three changes were, those two are
  // confirmed, the run counts as a success, and the third is left to a later run.
  if (stored.length === 0) return RunJobResult.RetryJobIfPossible;
  // Finished before the event, so listeners hear of the upload when its confirmation has been
  // saved.
  await confirmPushedAndDump(us, stored);
  tell('configurationPushed');
  return RunJobResult.Success;
}

async function confirmPushedAndDump(us: string, stored: SuccessfulChange[]): Promise<void> {
  // Several stored messages can belong to one object. They are grouped so that it gets a single
  // confirmation with all their hashes.
  const byVariant = groupBy(stored, ({ pushed }) => userNamespaceToVariant(pushed.namespace));
  for (const variant of requiredUserVariants) {
    const changes = byVariant[variant];
    // Nothing of this object was stored in this run, so it must not be confirmed.
    if (!changes) continue;
    // The sequence number comes from the first message of the group, or is 0 if that has none.
    await UserGenericWrapperActions.confirmPushed(variant, {
      seqno: changes[0].pushed.seqno ?? 0,
      hashes: changes.map(({ messageHash }) => messageHash),
    });
  }
  // The dumps saved before the upload lack the confirmation. Without saving again, it would be
  // lost on a restart.
  await saveDumpsToDb(us);
}
