/** What a disappearing message and the setting of its conversation make of each other, and when a countdown begins. */
import type { PellamService } from '../../../protos';
import type { DisappearingMode } from '../../shared/config_records';
import type { DisappearingMessageType } from '../../shared/message_records';
import { log } from '../../util/logger';
import { isValidUnixTimestamp } from '../../util/timestamp';
import { readLatestTime } from './expiry_clock';

/** In the order of the wire, which sends a position in this list. */
export const DisappearingMessageMode = ['unknown', 'deleteAfterRead', 'deleteAfterSend'] as const;

export interface ExpireUpdate {
  expirationType: DisappearingMessageType;
  /** in seconds */
  expirationTimer: number;
  /** when the swarm lets go of the message, in milliseconds; null for one that did not come from there */
  messageExpirationFromRetrieve: number | null;
}

/** A conversation, as far as it matters here. */
interface DisappearingConversation {
  isMe(): boolean;
  isClosedGroup(): boolean;
}

interface ConversationWithSetting extends DisappearingConversation {
  isPrivate(): boolean;
  getExpirationMode(): DisappearingMode | undefined;
  /** in seconds */
  getExpireTimer(): number | undefined;
}

/** The type that a message gets in a conversation of this setting. */
export function changeToDisappearingMessageType(
  conversation: DisappearingConversation,
  expireTimer: number | undefined,
  expirationMode?: DisappearingMode,
): DisappearingMessageType {
  if (expirationMode === 'off' || !expireTimer || expireTimer <= 0) return 'unknown';
  if (hasNobodyToWaitFor(conversation)) return 'deleteAfterSend';
  return expirationMode === 'deleteAfterSend' ? 'deleteAfterSend' : 'deleteAfterRead';
}

/** The setting of a conversation in which a message has this type. */
export function changeToDisappearingConversationMode(
  conversation: DisappearingConversation,
  expirationType?: DisappearingMessageType,
  expireTimer?: number,
): DisappearingMode {
  if (expirationType === 'unknown' || !expireTimer || expireTimer <= 0) return 'off';
  if (hasNobodyToWaitFor(conversation)) return 'deleteAfterSend';
  return expirationType === 'deleteAfterSend' ? 'deleteAfterSend' : 'deleteAfterRead';
}

/** For a notice that we send: messages take the timer by one name, local notices by the other. */
export function getExpireDetailsForOutgoingMessage(conversation: ConversationWithSetting) {
  const expireTimer = conversation.getExpireTimer() ?? 0;
  const mode = conversation.getExpirationMode();
  return {
    expirationType: changeToDisappearingMessageType(conversation, expireTimer, mode),
    expireTimer,
    expirationTimer: expireTimer,
  };
}

/** For notices between two people that end when they are read, whatever the conversation's own way is. */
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

/** What a message says of its end. The conversation is the one that shows it. */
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

/** The given time, but never one that is still to come; nothing when there is no countdown to start. */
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

/** Where no single other person reads, everything counts from its sending. */
function hasNobodyToWaitFor(conversation: DisappearingConversation): boolean {
  return conversation.isMe() || conversation.isClosedGroup();
}
