/**
 * Sends all messages. Those to the same receiver are sent in order, and are persisted until they have arrived
 * or failed. A failed sending does not throw: the result is saved in the status of the stored message.
 */
import { UserUtils } from '../../../identity/user';
import { isNetworkOnline } from '../../../network/onions/network_status';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import { listen } from '../../../shared/events';
import { PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { JobQueues } from '../../../util/job_queue';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { notePostedHere } from '../../communities/posted_here';
import { sendTolvanReactionOnionV4 } from '../../communities/reactions/post_reaction';
import type { PostedMessage } from '../../communities/requests/post';
import { pollGroupIfNeeded } from '../../groups/poll_group';
import { pushBeforeWriting } from '../../groups/push_or_keep';
import { GroupPendingRemovals } from '../../jobs/remove_members_and_renew_key';
import { takeBackReaction } from '../../reactions/take_back_reaction';
import type { ContentMessageNoProfile } from '../content/content_message';
import { UnsendMessage } from '../content/control_messages';
import { type RawMessage, toRawMessage } from '../content/raw_message';
import type { OpenGroupVisibleMessage } from '../content/visible_messages';
import { MessageSender } from '../message_sender';
import { MessageSentHandler } from '../save_result';
import { pendingMessages } from './pending_message_cache';
import {
  checkIsNotBlocked,
  checkIsStillWanted,
  describeReaction,
  isSentUntilItArrives,
  wasDeleted,
} from './sending_rules';

interface ForSwarm {
  message: ContentMessageNoProfile;
  namespace: number;
}

type ForGroup = ContentMessageNoProfile & { destination: string; namespace: number };
type Room = Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>;

const { Default } = SnodeNamespaces;

/** The pause before the first retry of messages that have to arrive. It doubles with each retry. */
const FIRST_PAUSE = 30 * DURATION.SECONDS;
const LONGEST_PAUSE = 30 * DURATION.MINUTES;

export class MessageQueueCl {
  private readonly jobQueues = new JobQueues();
  /** The pending messages for which `jobQueues` contains a job. */
  private readonly queued = new Set<RawMessage>();
  private readonly withdrawn = new Set<string>();
  private readonly underWay = new Set<{ messageId: string; end: Promise<unknown> }>();
  private nextTry: ReturnType<typeof setTimeout> | undefined;
  private pause = FIRST_PAUSE;

  constructor(private readonly pending = pendingMessages) {
    let wasOnline = isNetworkOnline();
    listen('networkStatusChanged', ({ isOnline }) => {
      if (isOnline && !wasOnline) this.processAllPending();
      wasOnline = isOnline;
    });
  }

  /** Resolves when the message is persisted. It is sent in the background, after a restart if necessary. */
  async sendToPubKey(
    destination: PubKey,
    message: ContentMessageNoProfile,
    namespace: number,
  ): Promise<void> {
    if (hasSyncTarget(message)) {
      throw new Error('SyncMessage needs to be sent with sendSyncMessage');
    }
    if (UserUtils.isUsFromCache(destination) && !(message instanceof UnsendMessage)) {
      log.warn('Dropping message in process() to be sent to ourself');
      return;
    }
    await this.process(toRawMessage(destination, message, namespace));
  }

  async sendToGroupV2({ message }: { message: ForGroup }): Promise<void> {
    if (!message.destination) throw new Error('Invalid group message passed in sendToGroupV2.');
    await this.sendToPubKey(PubKey.cast(message.destination), message, message.namespace);
  }

  /** Sends our other devices the copy of a message, or a request to delete a message. */
  async sendSyncMessage({ message, namespace }: ForSwarm): Promise<void> {
    if (!(message instanceof UnsendMessage) && !hasSyncTarget(message)) {
      throw new Error('Invalid message given to sendSyncMessage');
    }
    await this.process(toRawMessage(UserUtils.getOurPubKeyFromCache(), message, namespace));
  }

  /**
   * Sends without persisting the message. Resolves to the time of the message, or to null if sending failed.
   */
  sendTo1o1NonDurably({
    pubkey,
    message,
    namespace,
  }: ForSwarm & { pubkey: PubKey }): Promise<number | null> {
    return this.send(toRawMessage(pubkey, message, namespace));
  }

  async sendToGroupV2NonDurably({ message }: { message: ForGroup }): Promise<number | null> {
    const { destination, namespace } = message;
    if (!PubKey.is03Pubkey(destination)) {
      throw new Error('Invalid group message passed in sendToGroupV2NonDurably.');
    }
    return this.send(toRawMessage(PubKey.cast(destination), message, namespace));
  }

  /** Posts a message or a reaction in a community. */
  async sendToOpenGroupV2({
    message,
    roomInfos,
    blinded,
    filesToLink,
  }: {
    message: OpenGroupVisibleMessage;
    roomInfos: Room;
    blinded: boolean;
    filesToLink: string[];
  }): Promise<void> {
    const { reaction } = message;
    const post = async () => {
      if (!reaction)
        return MessageSender.sendToOpenGroupV2(message, roomInfos, blinded, filesToLink);
      await sendTolvanReactionOnionV4(roomInfos, reaction, blinded);
      return undefined;
    };
    if (this.withdrawn.has(message.dbMessageIdentifier)) return;
    await this.track(message, () => handlePost(message, roomInfos, post));
  }

  async sendToOpenGroupV2BlindedRequest({
    encryptedContent,
    message,
    recipientBlindedId,
    roomInfos,
  }: {
    encryptedContent: Uint8Array;
    message: OpenGroupVisibleMessage;
    recipientBlindedId: string;
    roomInfos: Room;
  }): Promise<void> {
    await handlePost(message, roomInfos, async () => {
      checkIsNotBlocked(recipientBlindedId);
      if (!PubKey.isBlinded(recipientBlindedId)) {
        throw new Error('sendToOpenGroupV2BlindedRequest needs a blindedId');
      }
      return MessageSender.sendToOpenGroupV2BlindedRequest(
        encryptedContent,
        roomInfos,
        recipientBlindedId,
      );
    });
  }

  /** Cancels these messages. Resolves when those that are already being sent have arrived or failed. */
  async withdraw(messageIds: string[]): Promise<void> {
    for (const id of messageIds) this.withdrawn.add(id);
    const isMeant = (id: string) => messageIds.includes(id);
    const waiting = this.pending.getAllPending().filter(one => isMeant(one.dbMessageIdentifier));
    await Promise.all(waiting.map(message => this.pending.remove(message)));
    const leaving = [...this.underWay].filter(({ messageId }) => isMeant(messageId));
    await Promise.all(leaving.map(({ end }) => end));
  }

  /** Allows sending a message again that `withdraw` has cancelled. */
  admit(messageId: string): void {
    this.withdrawn.delete(messageId);
  }

  /** Sends everything that is still pending, for example after a restart. */
  processAllPending(): void {
    for (const device of this.pending.getDevices()) this.processPending(device);
  }

  private async process(message: RawMessage): Promise<void> {
    if (this.withdrawn.has(message.dbMessageIdentifier)) return;
    await this.pending.add(message);
    await this.removeOlderChanges(message);
    this.processPending(message.device);
  }

  /**
   * If the message changes a reaction, removes older changes of the same reaction. If one of them were retried,
   * it could arrive after this one.
   */
  private async removeOlderChanges(message: RawMessage): Promise<void> {
    const reaction = describeReaction(message);
    if (!reaction) return;
    for (const older of this.pending.getForDevice(message.device)) {
      if (older !== message && describeReaction(older) === reaction) {
        await this.pending.remove(older);
      }
    }
  }

  /** Queues all pending messages to this receiver. Those that are already queued keep their place. */
  private processPending(device: string): void {
    for (const message of this.pending.getForDevice(device)) {
      if (this.queued.has(message)) continue;
      this.queued.add(message);
      this.jobQueues
        .of(device)
        .add(() => this.sendPending(message))
        .catch(error => {
          log.error(`could not process a pending message to ${ed25519Str(device)}`, error);
          this.tryAgainLater();
        })
        .finally(() => this.queued.delete(message));
    }
  }

  private async sendPending(message: RawMessage): Promise<void> {
    // Don't send a message that was withdrawn in the meantime. If it was queued again since, another job
    // sends it.
    if (!this.pending.getAllPending().includes(message)) return;
    const isSent = await this.track(message, async () => {
      // Poll the group before the checks, since the poll may return a request to delete this message.
      await updateGroupOf(message);
      if (await wasDeleted(message)) {
        await this.pending.remove(message);
        return false;
      }
      const { error } = await trySending(message);
      if (error && isSentUntilItArrives(message, error)) {
        this.tryAgainLater();
        return false;
      }
      if (error) await this.giveUp(message, error);
      await this.pending.remove(message);
      return !error;
    });
    if (!isSent) return;
    this.pause = FIRST_PAUSE;
    // Now send this message's copy for our other devices, and earlier copies that could not be sent.
    this.processPending(UserUtils.getOurPubKeyStrFromCache());
  }

  private tryAgainLater(): void {
    this.nextTry ??= setTimeout(() => {
      this.nextTry = undefined;
      this.pause = Math.min(this.pause * 2, LONGEST_PAUSE);
      this.processAllPending();
    }, this.pause);
  }

  private send(message: RawMessage): Promise<number | null> {
    return this.track(message, async () => {
      await updateGroupOf(message);
      const { sentAt, error } = await trySending(message);
      if (error) await this.giveUp(message, error);
      return sentAt ?? null;
    });
  }

  private async giveUp(message: RawMessage, error: Error): Promise<void> {
    await MessageSentHandler.handleSwarmMessageSentFailure(message, error);
    const correction = await takeBackReaction(message);
    if (correction) await this.sendSyncMessage({ message: correction, namespace: Default });
  }

  private async track<T>(
    { dbMessageIdentifier: messageId }: { dbMessageIdentifier: string },
    run: () => Promise<T>,
  ): Promise<T> {
    const sending = { messageId, end: run() };
    this.underWay.add(sending);
    try {
      return await sending.end;
    } finally {
      this.underWay.delete(sending);
    }
  }
}

let queue: MessageQueueCl | undefined;

export const MessageQueue = {
  use: (): MessageQueueCl => {
    queue ??= new MessageQueueCl();
    return queue;
  },
};

async function handlePost(
  message: OpenGroupVisibleMessage,
  { serverUrl, roomId }: Room,
  post: () => Promise<PostedMessage | undefined>,
): Promise<void> {
  const { dbMessageIdentifier, createAtNetworkTimestamp, reaction } = message;
  try {
    if (!reaction) {
      await notePostedHere({ serverUrl, roomId }, dbMessageIdentifier, createAtNetworkTimestamp);
    }
    const posted = await post();
    if (!posted) return;
    const { serverId, serverTimestamp } = posted;
    if (!serverId || serverId === -1) {
      throw new Error(`Invalid serverId returned by server: ${serverId}`);
    }
    await MessageSentHandler.handlePublicMessageSentSuccess(dbMessageIdentifier, {
      serverId,
      serverTimestamp,
    });
  } catch (error) {
    log.warn(`Failed to send message to open group: ${serverUrl}, ${roomId}`, error);
    await MessageSentHandler.handlePublicMessageSentFailure(message, error);
  }
}

/**
 * Before a message to a group is sent: fetches the group's changes and uploads our own, so that the message
 * is encrypted with the group's newest key.
 */
async function updateGroupOf({ device }: RawMessage): Promise<void> {
  if (!PubKey.is03Pubkey(device)) return;
  await pollGroupIfNeeded(device);
  await GroupPendingRemovals.removeBeforeWriting(device);
  await pushBeforeWriting(device);
}

async function trySending(message: RawMessage): Promise<{ sentAt?: number; error?: Error }> {
  try {
    checkIsStillWanted(message);
    return { sentAt: (await MessageSender.sendSingleMessage({ message })).effectiveTimestamp };
  } catch (error) {
    log.error('trySending: failed to send message with: ', (error as Error).message);
    return { error: error as Error };
  }
}

function hasSyncTarget(message: ContentMessageNoProfile): boolean {
  return 'syncTarget' in message && Boolean(message.syncTarget);
}
