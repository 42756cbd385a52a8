/** Sends a status to our contacts, or a receipt for a viewed one to its author. Continues after a restart. */
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { uuidV4 } from '../../util/uuid';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { VisibleMessage } from '../sending/content/visible_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { STATUS_PREFIX } from '../statuses/bodies';
import { StatusStore } from '../statuses/store';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';

const CHAINS = 4;
const ATTEMPTS = 4;
const FIRST_PAUSE = 5 * DURATION.SECONDS;

export interface StatusMarker {
  body: string;
  /** The sending time of the message, which is the same in all attempts. */
  ts: number;
  /** How long after `ts` the message may still be sent. */
  lifeMs: number;
}

interface StatusSendRecord extends JobRecord, StatusMarker {
  /** The contacts that have not received the message yet. */
  recipients: string[];
}

export class StatusSendJob extends PersistedJob<StatusSendRecord> {
  constructor(input: JobInput & StatusMarker & { recipients: string[] }) {
    const { body, ts, lifeMs, recipients } = input;
    const constants = {
      jobType: 'StatusSendJobType',
      delayBetweenRetries: FIRST_PAUSE,
      maxAttempts: ATTEMPTS,
    };
    super(makeJobRecord(input, { body, ts, lifeMs, recipients }, constants));
  }

  addJobCheck = () => null;

  override getPauseMs(): number {
    return FIRST_PAUSE * 3 ** (this.persistedData.currentRetry - 1);
  }

  /** An attempt may take this long, since there may be many contacts and the network may be slow. */
  getJobTimeoutMs = () => DURATION.HOURS;

  protected async run(): Promise<RunJobResult> {
    const waiting = [...this.persistedData.recipients];
    log.info(`[dudizuz status] ${this.persistedData.ts} -> ${waiting.length} contacts`);
    // Send to several contacts in parallel, so that one who can't be reached does not delay all others.
    const runChain = async () => {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        if (this.isWanted() && !(await trySending(next, this.persistedData))) continue;
        this.persistedData.recipients = this.persistedData.recipients.filter(id => id !== next);
      }
    };
    await Promise.all(Array.from({ length: CHAINS }, runChain));
    const isDone = this.persistedData.recipients.length === 0;
    return isDone ? RunJobResult.Success : RunJobResult.RetryJobIfPossible;
  }

  /** Returns false if the message is too old, or if our own status has been deleted. */
  private isWanted(): boolean {
    const { body, ts, lifeMs } = this.persistedData;
    if (readExpiryClock() - ts > lifeMs) return false;
    return !body.startsWith(STATUS_PREFIX) || StatusStore.isMine(ts);
  }
}

async function trySending(recipient: string, { body, ts, lifeMs }: StatusMarker): Promise<boolean> {
  try {
    const message = new VisibleMessage({
      body,
      createAtNetworkTimestamp: ts,
      // Any new id, since there is no stored message whose state could be updated.
      dbMessageIdentifier: uuidV4(),
      expirationType: 'deleteAfterSend',
      expireTimer: Math.floor(lifeMs / DURATION.SECONDS),
    });
    const sentAt = await MessageQueue.use().sendTo1o1NonDurably({
      pubkey: PubKey.cast(recipient),
      message,
      namespace: SnodeNamespaces.Default,
    });
    return sentAt !== null;
  } catch (error) {
    log.warn('[dudizuz status] an attempt to send has failed', (error as Error).message);
    return false;
  }
}
