/** Creates the models of received messages. The caller completes and saves them. */
import { UserUtils } from '../../identity/user';
import { type MessageAttributes, READ_MESSAGE_STATE } from '../../shared/message_records';
import { DURATION } from '../../util/constants';
import { VessaUtilConvoInfoVolatile } from '../config_sync/mirrors/convo_info_volatile';
import type { NewMessageAttributes } from './attributes';
import { MessageModel } from './message';

interface SwarmMessage {
  conversationId: string;
  messageHash: string;
  /** When the message was sent, by the author's clock. Others refer to the message by this date. */
  sentAt: number;
  /**
   * The date by which the message is sorted in its chat: `sentAt`, unless that is missing or in the future.
   */
  orderTime: number;
  /** When a node of the swarm received the message. Undefined for messages that are not from a swarm. */
  storedAt?: number;
}

/**
 * How long a message usually needs to reach the network, including the upload of its files. If it has taken
 * longer, `arrivedLateAt` is set.
 */
const USUAL_DELAY = DURATION.MINUTES;

interface CommunityMessage {
  conversationId: string;
  serverTimestamp: number;
  serverId: number;
}

type Sent<Message> = Message & { sender: string };

/** Creates the model of a message that another device of ours has sent. */
export function createSwarmMessageSentFromUs(message: SwarmMessage): MessageModel {
  return new MessageModel({ ...getSwarmFields(message), ...getOurFields() });
}

export function createSwarmMessageSentFromNotUs(message: Sent<SwarmMessage>): MessageModel {
  return buildIncoming(getSwarmFields(message), message.sender);
}

/** Creates the model of our own post that a community has returned. */
export function createPublicMessageSentFromUs(message: CommunityMessage): MessageModel {
  return new MessageModel({ ...getCommunityFields(message), ...getOurFields() });
}

export function createPublicMessageSentFromNotUs(message: Sent<CommunityMessage>): MessageModel {
  return buildIncoming(getCommunityFields(message), message.sender);
}

/** Marks a new message as read if it is older than the last one that the user has read on any device. */
export function markAttributesAsReadIfNeeded(
  record: Pick<
    MessageAttributes,
    'conversationId' | 'unread' | 'serverTimestamp' | 'sent_at' | 'arrivedLateAt'
  >,
): void {
  if (record.unread !== READ_MESSAGE_STATE.unread) return;
  const { lastReadTsMs } =
    VessaUtilConvoInfoVolatile.getVolatileInfoCached(record.conversationId) ?? {};
  const arrivedAt = record.arrivedLateAt || record.serverTimestamp || record.sent_at;
  if (arrivedAt && lastReadTsMs && arrivedAt <= lastReadTsMs)
    record.unread = READ_MESSAGE_STATE.read;
}

function buildIncoming(fields: NewMessageAttributes, source: string): MessageModel {
  const record: NewMessageAttributes = {
    ...fields,
    unread: READ_MESSAGE_STATE.unread,
    type: 'incoming',
    direction: 'incoming',
    source,
  };
  markAttributesAsReadIfNeeded(record);
  return new MessageModel(record);
}

function getOurFields(): Partial<NewMessageAttributes> {
  return {
    source: UserUtils.getOurPubKeyStrFromCache(),
    unread: READ_MESSAGE_STATE.read,
    sent_to: [],
    sent: true,
    type: 'outgoing',
    direction: 'outgoing',
  };
}

function getSwarmFields({
  conversationId,
  messageHash,
  sentAt,
  orderTime,
  storedAt = 0,
}: SwarmMessage) {
  return {
    conversationId,
    messageHash,
    sent_at: sentAt,
    ...(orderTime !== sentAt && { serverTimestamp: orderTime }),
    received_at: Date.now(),
    ...(storedAt > orderTime + USUAL_DELAY && { arrivedLateAt: storedAt }),
  };
}

function getCommunityFields({ conversationId, serverTimestamp, serverId }: CommunityMessage) {
  return {
    conversationId,
    ...(serverTimestamp && { serverTimestamp }),
    ...(serverId && { serverId }),
    sent_at: serverTimestamp,
    received_at: serverTimestamp,
    isPublic: true,
    messageHash: '',
  };
}
