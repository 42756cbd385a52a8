/** Decides which messages may still be sent, and which are retried until they arrive. */
import { PellamService } from '../../../../protos';
import { NetworkTime } from '../../../network/storage/network_time';
import { MessageDeletedType } from '../../../shared/message_records';
import { PubKey } from '../../../shared/pub_key';
import { DURATION, TTL_DEFAULT } from '../../../util/constants';
import { BlockedNumberController } from '../../conversations/blocked_contacts';
import { ConvoHub } from '../../conversations/registry';
import { areWeInGroup } from '../../groups/loaded_groups';
import { StoredMessages } from '../../messages/stored_messages';
import { type RawMessage, readContent } from '../content/raw_message';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;
const { END_CALL } = PellamService.CallMessage.Type;

/**
 * A text that could not be sent is retried automatically for this long. After that, only "Resend" sends it,
 * since the user may have forgotten it.
 */
export const LONGEST_WAIT = DURATION.HOURS;

/** Thrown if a message must not be sent. Such a message is not tried again. */
class WithheldError extends Error {}

export function isRecent(sentAt: number | undefined): boolean {
  return Math.abs(NetworkTime.now() - (sentAt ?? 0)) < LONGEST_WAIT;
}

/** Throws if the message must not be sent any more. */
export function checkIsStillWanted(message: RawMessage): void {
  checkReceiver(message);
  checkAge(message);
}

export function checkIsNotBlocked(conversationId: string): void {
  if (BlockedNumberController.isBlocked(conversationId)) {
    throw new WithheldError('This person is blocked');
  }
}

/** Returns true if a message that has failed with this error must be retried until it arrives. */
export function isSentUntilItArrives(message: RawMessage, error: Error): boolean {
  const isTooOld =
    message.networkTimestampCreated + TTL_DEFAULT.CONTENT_MESSAGE <= NetworkTime.now();
  return !isTooOld && !(error instanceof WithheldError) && hasToArrive(message);
}

/**
 * Returns true if the user has deleted the message, so that it needn't be sent any more. Our other devices
 * still get their copy, unless the message was deleted for everyone or has expired.
 */
export async function wasDeleted(message: RawMessage): Promise<boolean> {
  const { device, dbMessageIdentifier, networkTimestampCreated: sentAt } = message;
  const { dataMessage, expirationTimer } = readContent(message);
  const { flags, groupUpdateMessage, reaction, syncTarget } = dataMessage ?? {};
  const isText =
    dataMessage && !reaction && !groupUpdateMessage && flags !== EXPIRATION_TIMER_UPDATE;
  if (!isText) return false;
  const stored = await StoredMessages.getMessageById(dbMessageIdentifier);
  const isCopy = syncTarget && syncTarget !== device;
  if (isCopy && stored) return stored.get('isDeleted') === MessageDeletedType.deletedGlobally;
  if (isCopy) {
    const timer = (expirationTimer ?? 0) * DURATION.SECONDS;
    return timer > 0 && sentAt + timer <= NetworkTime.now();
  }
  return !stored || stored.isMarkedAsDeleted();
}

export async function checkIsNotDeleted(message: RawMessage): Promise<void> {
  if (await wasDeleted(message)) throw new WithheldError('The message was deleted');
}

/**
 * Returns a key that is the same for all messages that add or remove the same reaction, since only the newest
 * of them counts. Returns undefined for other messages.
 */
export function describeReaction(message: RawMessage): string | undefined {
  const { reaction } = readContent(message).dataMessage ?? {};
  return reaction ? [reaction.id, reaction.author, reaction.emoji].join() : undefined;
}

/**
 * Returns true for messages whose failure the user would not notice, such as a reaction, which already shows
 * as done. A failed text is visible, so the user decides whether to send it again.
 */
function hasToArrive(message: RawMessage): boolean {
  const { unsendRequest, messageRequestResponse, receiptMessage, dataMessage } =
    readContent(message);
  const { syncTarget, reaction, flags, groupUpdateMessage } = dataMessage ?? {};
  return Boolean(
    unsendRequest ||
      messageRequestResponse ||
      receiptMessage ||
      groupUpdateMessage?.inviteResponse ||
      reaction ||
      flags === EXPIRATION_TIMER_UPDATE ||
      (syncTarget && syncTarget !== message.device),
  );
}

/**
 * Throws if the receiver must not get the message any more. Blocked contacts still get deletions and the end
 * of calls.
 */
function checkReceiver(message: RawMessage): void {
  const { device } = message;
  const { unsendRequest, callMessage, messageRequestResponse } = readContent(message);
  const endsSomething = unsendRequest || callMessage?.type === END_CALL;
  if (!endsSomething) checkIsNotBlocked(device);
  if (messageRequestResponse && !ConvoHub.use().get(device)?.isApproved()) {
    throw new WithheldError('The request is not accepted any more');
  }
  if (PubKey.is03Pubkey(device) && !areWeInGroup(device)) {
    throw new WithheldError('We are not in this group any more');
  }
}

/**
 * Throws if the message is old and the application was restarted since. Some kinds, such as reactions, are
 * sent at any age.
 */
function checkAge(message: RawMessage): void {
  const isOfFormerRun = !message.clock;
  if (isOfFormerRun && !isRecent(message.networkTimestampCreated) && !hasToArrive(message)) {
    throw new WithheldError('The message has waited for too long');
  }
}
