/** Two jobs that make delete-after-read messages expire on all our devices at the same time. */
import uniq from 'lodash/uniq.js';
import { isSignInByLinking } from '../../data/storage';
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { getExpiriesFromSnode } from '../../network/storage/get_expiries_request';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { setCountdownsRight } from '../disappearing/early_countdowns';
import { destroyExpiredMessages } from '../disappearing/expiry_timer';
import { takeOverExpiry, updateMessageExpiriesOnSwarm } from '../disappearing/update_expiries';
import { commitStoredMessages, type MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';
import { type PersistedJobRunner, runners } from './runner';

type ExpiryJobInput = JobInput & { msgIds?: string[] };
type ExpiryJobRecord = JobRecord & { msgIds: string[] };

const FIRST_DELAY = DURATION.SECONDS;

abstract class ExpiryJob extends PersistedJob<ExpiryJobRecord> {
  constructor(jobType: string, { msgIds, ...input }: ExpiryJobInput) {
    const own = { msgIds: uniq(msgIds) };
    super(
      makeJobRecord(input, own, {
        jobType,
        delayBetweenRetries: 2 * DURATION.SECONDS,
        maxAttempts: 2,
      }),
    );
  }

  protected abstract synchronise(messages: MessageModel[]): Promise<void>;

  addJobCheck(waiting: ExpiryJobRecord[]) {
    return this.addJobCheckEveryMsgIdsAlreadyPresent(waiting);
  }

  getJobTimeoutMs = () => 20 * DURATION.SECONDS;

  protected async run(): Promise<RunJobResult> {
    const start = performance.now();
    try {
      if (!NetworkTime.isKnown()) await askForNetworkTime();
      if (!NetworkTime.isKnown()) throw new Error('the time of the network is unknown');
      await setCountdownsRight();
      const messages = await StoredMessages.getMessagesById(this.persistedData.msgIds);
      await this.synchronise(messages);
      return RunJobResult.Success;
    } finally {
      await destroyExpiredMessages();
      log.debug(`${this.constructor.name} run() took ${Math.round(performance.now() - start)}ms`);
    }
  }
}

class UpdateMsgExpirySwarmJob extends ExpiryJob {
  constructor(input: ExpiryJobInput) {
    super('UpdateMsgExpirySwarmJobType', input);
  }

  protected synchronise = updateMessageExpiriesOnSwarm;
}

class FetchMsgExpirySwarmJob extends ExpiryJob {
  constructor(input: ExpiryJobInput) {
    super('FetchMsgExpirySwarmJobType', input);
  }

  protected async synchronise(messages: MessageModel[]): Promise<void> {
    const messagesHashes = messages.flatMap(message => message.getMessageHash() || []);
    if (messagesHashes.length === 0) return;
    const expiries = await getExpiriesFromSnode({ messagesHashes });
    // Load the messages again: the user may have read them here during the request.
    const current = await StoredMessages.getMessagesById(messages.map(({ id }) => id));
    const latestStart = NetworkTime.now();
    const changed: MessageModel[] = [];
    const lateIds: string[] = [];
    for (const { messageHash, fetchedExpiry } of expiries) {
      const message = current.find(other => other.getMessageHash() === messageHash);
      if (!message?.getExpireTimerSeconds() || fetchedExpiry <= 0) continue;
      const latest = latestStart + message.getExpireTimerSeconds() * DURATION.SECONDS;
      const isLate = fetchedExpiry > latest;
      if (isLate) lateIds.push(message.id);
      const isRunning = Boolean(message.getExpirationStartTimestamp());
      if (isLate && isRunning) continue;
      if (takeOverExpiry(message, Math.min(fetchedExpiry, latest))) changed.push(message);
    }
    if (changed.length > 0) await commitStoredMessages(changed);
    // The device that has read these messages could not shorten their expiry on the swarm, so do it here.
    await UpdateMsgExpirySwarm.queueNewJobIfNeeded(lateIds);
  }
}

/** Shortens the expiry of messages on our swarm, after this device was the first to read them. */
export const UpdateMsgExpirySwarm = {
  UpdateMsgExpirySwarmJob,
  queueNewJobIfNeeded: (messageIds: string[]) =>
    queue(UpdateMsgExpirySwarmJob, runners.updateMsgExpiryRunner, messageIds),
};

/**
 * Fetches the new expiry of messages from our swarm, after another of our devices was the first to read them.
 */
export const FetchMsgExpirySwarm = {
  FetchMsgExpirySwarmJob,
  queueNewJobIfNeeded: (messageIds: string[]) =>
    queue(FetchMsgExpirySwarmJob, runners.fetchSwarmMsgExpiryRunner, messageIds),
};

async function queue(
  JobClass: new (input: ExpiryJobInput) => ExpiryJob,
  runner: PersistedJobRunner,
  msgIds: string[],
): Promise<void> {
  if (isSignInByLinking()) {
    log.info(`NOT Scheduling ${JobClass.name}: as we are linking a device`);
    return;
  }
  if (msgIds.length === 0) return;
  // The user may read messages while the application is still starting.
  await runner.loaded;
  await runner.addJob(new JobClass({ msgIds, nextAttemptTimestamp: Date.now() + FIRST_DELAY }));
}
