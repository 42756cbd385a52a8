/**
 * Converts between a conversation's setting for disappearing messages and the type that each message
 * contains. Decides when the timers of messages start.
 */
import type { PellamService } from '../../../protos';
import type { DisappearingMode } from '../../shared/config_records';
import type { DisappearingMessageType } from '../../shared/message_records';
import { log } from '../../util/logger';
import { isValidUnixTimestamp } from '../../util/timestamp';
import { readLatestTime } from './expiry_clock';

/**
 * The modes of disappearing messages. Messages contain the index of their mode, so never change the order.
 */
export const DisappearingMessageMode = ['unknown', 'deleteAfterRead', 'deleteAfterSend'] as const;

export interface ExpireUpdate {
  expirationType: DisappearingMessageType;
  /** In seconds. */
  expirationTimer: number;
  /** When the swarm deletes the message, in milliseconds; null for messages that are not from a swarm. */
  messageExpirationFromRetrieve: number | null;
}

/** The part of a conversation that these rules need. */
interface DisappearingConversation {
  isMe(): boolean;
  isClosedGroup(): boolean;
}

interface ConversationWithSetting extends DisappearingConversation {
  isPrivate(): boolean;
  getExpirationMode(): DisappearingMode | undefined;
  /** In seconds. */
  getExpireTimer(): number | undefined;
}

/**
 * Returns the type for new messages of a conversation with this timer and mode: when their timer starts, or
 * "unknown" if they don't disappear.
 */
export function changeToDisappearingMessageType(
  conversation: DisappearingConversation,
  expireTimer: number | undefined,
  expirationMode?: DisappearingMode,
): DisappearingMessageType {
  if (expirationMode === 'off' || !expireTimer || expireTimer <= 0) return 'unknown';
  if (hasNobodyToWaitFor(conversation)) return 'deleteAfterSend';
  return expirationMode === 'deleteAfterSend' ? 'deleteAfterSend' : 'deleteAfterRead';
}

/** Returns the conversation's mode that matches the timer of a message. */
export function changeToDisappearingConversationMode(
  conversation: DisappearingConversation,
  expirationType?: DisappearingMessageType,
  expireTimer?: number,
): DisappearingMode {
  if (expirationType === 'unknown' || !expireTimer || expireTimer <= 0) return 'off';
  if (hasNobodyToWaitFor(conversation)) return 'deleteAfterSend';
  return expirationType === 'deleteAfterSend' ? 'deleteAfterSend' : 'deleteAfterRead';
}

/**
 * Returns the timer for a notice that we send. The result contains it twice, since the sent message and the
 * stored notice have different names for it.
 */
export function getExpireDetailsForOutgoingMessage(conversation: ConversationWithSetting) {
  const expireTimer = conversation.getExpireTimer() ?? 0;
  const mode = conversation.getExpirationMode();
  return {
    expirationType: changeToDisappearingMessageType(conversation, expireTimer, mode),
    expireTimer,
    expirationTimer: expireTimer,
  };
}

/** Returns the timer for notices that disappear after reading, even if their chat uses delete-after-send. */
export function forcedDeleteAfterReadMsgSetting(conversation: ConversationWithSetting) {
  return forceSetting(conversation, 'deleteAfterRead', 'forcedDeleteAfterReadMsgSetting');
}

export function forcedDeleteAfterSendMsgSetting(conversation: ConversationWithSetting) {
  return forceSetting(conversation, 'deleteAfterSend', 'forcedDeleteAfterSendMsgSetting');
}

function forceSetting(
  conversation: ConversationWithSetting,
  type: DisappearingMessageType,
  caller: string,
): { expirationType: DisappearingMessageType; expireTimer: number } {
  if (!conversation.isPrivate() || conversation.isMe()) {
    throw new Error(`${caller} can only be called with a private chat (excluding ourselves)`);
  }
  const expireTimer = conversation.getExpireTimer() ?? 0;
  return conversation.getExpirationMode() === 'off' || expireTimer <= 0
    ? { expirationType: 'unknown', expireTimer: 0 }
    : { expirationType: type, expireTimer };
}

/** Reads the timer of a received message. `conversation` is the one that shows the message. */
export function checkForExpireUpdateInContentMessage(
  content: PellamService.Content,
  conversation: DisappearingConversation,
  messageExpirationFromRetrieve: number | null,
): ExpireUpdate {
  const expirationTimer = content.expirationTimer ?? 0;
  const sentType = DisappearingMessageMode.find((_, index) => index === content.expirationType);
  const mode = changeToDisappearingConversationMode(conversation, sentType, expirationTimer);
  const expirationType = changeToDisappearingMessageType(conversation, expirationTimer, mode);
  return { expirationType, expirationTimer, messageExpirationFromRetrieve };
}

/**
 * Returns when the timer of a disappearing message starts: at `timestamp`, or now if that is missing or in
 * the future. Returns undefined if the message does not disappear.
 */
export function setExpirationStartTimestamp(
  mode: DisappearingMode,
  timestamp?: number,
  messageId?: string,
): number | undefined {
  const suffix = messageId ? ` messageId: ${messageId}` : '';
  const now = readLatestTime();
  if (timestamp && !isValidUnixTimestamp(timestamp)) {
    log.debug(
      `[setExpirationStartTimestamp] We compared 2 timestamps for a disappearing message (${mode}) and the argument timestamp is an invalid unix timestamp.${suffix}`,
    );
    return undefined;
  }
  switch (mode) {
    case 'deleteAfterRead':
    case 'deleteAfterSend':
      return timestamp ? Math.min(now, timestamp) : now;
    case 'off':
      return undefined;
    default:
      log.warn(`[setExpirationStartTimestamp] Unknown disappearing mode "${mode}".${suffix}`);
      return undefined;
  }
}

/**
 * Returns true for groups and note-to-self. No single reader could start the timer there, so it starts with
 * sending.
 */
function hasNobodyToWaitFor(conversation: DisappearingConversation): boolean {
  return conversation.isMe() || conversation.isClosedGroup();
}
