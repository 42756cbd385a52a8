/**
 * All messages leave here. What goes to one receiver leaves in its order, and is kept until its attempts
 * are over. How it went is written on the stored message: nothing of it is thrown.
 */
import { PellamService } from '../../../../protos';
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import { PubKey } from '../../../shared/pub_key';
import { JobQueue } from '../../../util/job_queue';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { sendTolvanReactionOnionV4 } from '../../communities/reactions/send_reaction';
import type { PostedMessage } from '../../communities/requests/post';
import type { ContentMessageNoProfile } from '../content/content_message';
import { UnsendMessage } from '../content/control_messages';
import { type RawMessage, toRawMessage } from '../content/raw_message';
import type { OpenGroupVisibleMessage } from '../content/visible_messages';
import { MessageSender } from '../message_sender';
import { MessageSentHandler } from '../sent_handler';
import { pendingMessages } from './pending_message_cache';

interface ForSwarm {
  message: ContentMessageNoProfile;
  namespace: number;
}

type ForGroup = ContentMessageNoProfile & { destination: string; namespace: number };
type Room = Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>;

export class MessageQueueCl {
  private readonly jobQueues = new Map<string, JobQueue>();
  private readonly withdrawn = new Set<string>();
  private readonly underWay = new Set<{ messageId: string; end: Promise<unknown> }>();

  constructor(private readonly pending = pendingMessages) {}

  /** Durable sends are over for the caller once the message is kept: it goes out after a restart too. */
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

  /** To our other devices. */
  async sendSyncMessage({ message, namespace }: ForSwarm): Promise<void> {
    if (!(message instanceof UnsendMessage) && !hasSyncTarget(message)) {
      throw new Error('Invalid message given to sendSyncMessage');
    }
    await this.process(toRawMessage(UserUtils.getOurPubKeyFromCache(), message, namespace));
  }

  /** At once or never. Gives the time of the message, or null when it was not sent. */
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

  /** A reaction is a request of its own there, and changes no stored message of ours. */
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

  /** None of these messages leaves from now on. Ends when what is on its way has arrived, or failed. */
  async withdraw(messageIds: string[]): Promise<void> {
    for (const id of messageIds) this.withdrawn.add(id);
    const isMeant = (id: string) => messageIds.includes(id);
    const waiting = this.pending.getAllPending().filter(one => isMeant(one.dbMessageIdentifier));
    await Promise.all(waiting.map(message => this.pending.remove(message)));
    const leaving = [...this.underWay].filter(({ messageId }) => isMeant(messageId));
    await Promise.all(leaving.map(({ end }) => end));
  }

  /** The user wants it to be sent after all. */
  admit(messageId: string): void {
    this.withdrawn.delete(messageId);
  }

  /** What was left when the application ended. */
  processAllPending(): void {
    for (const device of this.pending.getDevices()) this.processPending(device);
  }

  private async process(message: RawMessage): Promise<void> {
    if (this.withdrawn.has(message.dbMessageIdentifier)) return;
    await this.pending.add(message);
    this.processPending(message.device);
  }

  /** What is on its way already keeps its place. */
  private processPending(device: string): void {
    const queue = this.jobQueues.get(device) ?? new JobQueue();
    this.jobQueues.set(device, queue);
    for (const message of this.pending.getForDevice(device)) {
      queue
        .addWithId(message.dbMessageIdentifier, () => this.sendPending(message))
        .catch(error => log.error(`a message to ${ed25519Str(device)} is in limbo`, error));
    }
  }

  private async sendPending(message: RawMessage): Promise<void> {
    if (!this.pending.has(message)) return;
    const isSent = (await this.send(message)) !== null;
    if (isSent || !isWorthKeeping(message)) await this.pending.remove(message);
    // our other devices may lack something that failed before
    if (isSent) this.processPending(UserUtils.getOurPubKeyStrFromCache());
  }

  private send(message: RawMessage): Promise<number | null> {
    return this.track(message, () => this.sendSingleMessageAndHandleResult(message));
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

  private async sendSingleMessageAndHandleResult(message: RawMessage): Promise<number | null> {
    try {
      return (await MessageSender.sendSingleMessage({ message })).effectiveTimestamp;
    } catch (error) {
      log.error(
        'sendSingleMessageAndHandleResult: failed to send message with: ',
        (error as Error).message,
      );
      await MessageSentHandler.handleSwarmMessageSentFailure(message, error);
      return null;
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
  try {
    const posted = await post();
    if (!posted) return;
    const { serverId, serverTimestamp } = posted;
    if (!serverId || serverId === -1) {
      throw new Error(`Invalid serverId returned by server: ${serverId}`);
    }
    await MessageSentHandler.handlePublicMessageSentSuccess(message.dbMessageIdentifier, {
      serverId,
      serverTimestamp,
    });
  } catch (error) {
    log.warn(`Failed to send message to open group: ${serverUrl}, ${roomId}`, error);
    await MessageSentHandler.handlePublicMessageSentFailure(message, error);
  }
}

/**
 * What would fail without anybody seeing it: a deletion for everyone, of which the user was told that it is
 * done, and what our other devices are to show of a chat.
 */
function isWorthKeeping(message: RawMessage): boolean {
  const { device, plainTextBuffer, networkTimestampCreated, ttl } = message;
  if (networkTimestampCreated + ttl <= NetworkTime.now()) return false;
  const { unsendRequest, dataMessage } = PellamService.Content.decode(plainTextBuffer);
  const { syncTarget } = dataMessage ?? {};
  return Boolean(unsendRequest || (syncTarget && syncTarget !== device));
}

function hasSyncTarget(message: ContentMessageNoProfile): boolean {
  return 'syncTarget' in message && Boolean(message.syncTarget);
}
