/** Sends a status to our contacts, or a receipt for a viewed one to its author. Continues after a restart. */
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { uuidV4 } from '../../util/uuid';
import { readExpiryClock } from '../disappearing/expiry_clock';
import { VisibleMessage } from '../sending/content/visible_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { STATUS_PREFIX } from '../statuses/bodies';
import { isAcceptedSender } from '../statuses/contacts';
import { StatusStore } from '../statuses/store';
import { type JobInput, type JobRecord, makeJobRecord, RunJobResult } from './job';
import { STATUS_ATTEMPTS, StatusJob } from './status_job';

const CHAINS = 4;
/** Enough attempts to go on until the status expires. */
const ATTEMPTS_FOR_THE_REST = 100;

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

export class StatusSendJob extends StatusJob<StatusSendRecord> {
  constructor(input: JobInput & StatusMarker & { recipients: string[] }) {
    const { body, ts, lifeMs, recipients } = input;
    const constants = { jobType: 'StatusSendJobType', ...STATUS_ATTEMPTS };
    super(makeJobRecord(input, { body, ts, lifeMs, recipients }, constants));
  }

  /** An attempt may take this long, since there may be many contacts and the network may be slow. */
  getJobTimeoutMs = () => DURATION.HOURS;

  override onGivenUp(): void {
    if (this.isStatus()) super.onGivenUp();
  }

  protected async run(): Promise<RunJobResult> {
    const { ts, recipients } = this.persistedData;
    const waiting = [...recipients];
    // Ask for the network's time first. Without it, the messages would get another time when they are sent,
    // and our contacts' receipts, which name the status by its time, would not match.
    if (!NetworkTime.isKnown()) await askForNetworkTime();
    log.info(`[dudizuz status] ${ts} -> ${waiting.length} contacts`);
    // Send to several contacts in parallel, so that one who can't be reached does not delay all others.
    const runChain = async () => {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        if (this.isWantedBy(next) && !(await this.sendTo(next))) continue;
        this.persistedData.recipients = this.persistedData.recipients.filter(id => id !== next);
      }
    };
    await Promise.all(Array.from({ length: CHAINS }, runChain));
    const isDone = this.persistedData.recipients.length === 0;
    if (!isDone && !this.isTooOld()) return RunJobResult.RetryJobIfPossible;
    if (!isDone && !this.hasArrived()) return RunJobResult.PermanentFailure;
    if (this.isStatus()) StatusStore.setState(ts, undefined);
    return RunJobResult.Success;
  }

  private async sendTo(recipient: string): Promise<boolean> {
    if (this.isTooOld() || !(await trySending(recipient, this.persistedData))) return false;
    // At least one contact has received the message. Keep trying to reach the others until it expires, since
    // the user can't see who is missing.
    this.persistedData.maxAttempts = ATTEMPTS_FOR_THE_REST;
    return true;
  }

  private hasArrived(): boolean {
    return this.persistedData.maxAttempts === ATTEMPTS_FOR_THE_REST;
  }

  /** Returns false if the user has meanwhile deleted the status, or has blocked or deleted the contact. */
  private isWantedBy(recipient: string): boolean {
    const isDeleted = this.isStatus() && !StatusStore.isMine(this.persistedData.ts);
    return !isDeleted && isAcceptedSender(recipient);
  }

  private isTooOld(): boolean {
    const { ts, lifeMs } = this.persistedData;
    return readExpiryClock() - ts > lifeMs;
  }

  private isStatus(): boolean {
    return this.persistedData.body.startsWith(STATUS_PREFIX);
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
