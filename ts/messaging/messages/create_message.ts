/** Messages that arrive, not stored yet: the receiver completes and commits them. */
import { UserUtils } from '../../identity/user';
import { type MessageAttributes, READ_MESSAGE_STATE } from '../../shared/message_records';
import { DURATION } from '../../util/constants';
import { VessaUtilConvoInfoVolatile } from '../config_sync/mirrors/convo_info_volatile';
import type { NewMessageAttributes } from './attributes';
import { MessageModel } from './message';

interface SwarmMessage {
  conversationId: string;
  messageHash: string;
  /** by the author's clock; others know the message by it */
  sentAt: number;
  /** the same, unless the author's time cannot be true */
  orderTime: number;
  /** by the clock of a node; unknown for what does not come from a swarm */
  storedAt?: number;
}

/** Clocks differ, and a message may have waited for its files. */
const USUAL_DELAY = DURATION.MINUTES;

interface CommunityMessage {
  conversationId: string;
  serverTimestamp: number;
  serverId: number;
}

type Sent<Message> = Message & { sender: string };

/** Another device of ours has sent it. */
export function createSwarmMessageSentFromUs(message: SwarmMessage): MessageModel {
  return new MessageModel({ ...getSwarmFields(message), ...getOurFields() });
}

export function createSwarmMessageSentFromNotUs(message: Sent<SwarmMessage>): MessageModel {
  return buildIncoming(getSwarmFields(message), message.sender);
}

/** One of ours, read back from the community. */
export function createPublicMessageSentFromUs(message: CommunityMessage): MessageModel {
  return new MessageModel({ ...getCommunityFields(message), ...getOurFields() });
}

export function createPublicMessageSentFromNotUs(message: Sent<CommunityMessage>): MessageModel {
  return buildIncoming(getCommunityFields(message), message.sender);
}

/** Our other devices may have read that far already. */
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

/** They never disappear. */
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
