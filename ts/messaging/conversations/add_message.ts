/** Stores new messages in their conversations. Sends nothing. */
import { getSodiumRenderer } from '../../identity';
import { UserUtils } from '../../identity/user';
import { roomHasBlindEnabled } from '../../shared/config_records';
import { type MessageAttributes, READ_MESSAGE_STATE } from '../../shared/message_records';
import { findCachedOurBlindedPubkeyOrLookItUp } from '../communities/blinded_ids';
import { OpenGroupData } from '../communities/rooms';
import type { NewMessageAttributes } from '../messages/attributes';
import { markAttributesAsReadIfNeeded } from '../messages/create_message';
import { MessageModel } from '../messages/message';
import type { ConversationModel } from './conversation';
import { updateLastMessage } from './last_message';

type OwnFields = 'conversationId' | 'type' | 'direction';
type OutgoingAttributes = Omit<NewMessageAttributes, OwnFields | 'source' | 'unread'>;
type IncomingAttributes = Omit<NewMessageAttributes, OwnFields>;

export async function addSingleOutgoingMessage(
  convo: ConversationModel,
  attributes: OutgoingAttributes,
): Promise<MessageModel> {
  return addSingleMessage(convo, {
    ...attributes,
    conversationId: convo.id,
    source: await getOurIdFor(convo),
    type: 'outgoing',
    direction: 'outgoing',
    unread: READ_MESSAGE_STATE.read,
    received_at: attributes.sent_at,
  });
}

/**
 * Stores a received message. Also records that the other side has accepted us, since they have written to us.
 */
export async function addSingleIncomingMessage(
  convo: ConversationModel,
  attributes: IncomingAttributes,
): Promise<MessageModel> {
  await convo.setDidApproveMe(true);
  const record: NewMessageAttributes = {
    unread: READ_MESSAGE_STATE.unread,
    ...attributes,
    conversationId: convo.id,
    type: 'incoming',
    direction: 'incoming',
  };
  markAttributesAsReadIfNeeded(record);
  return addSingleMessage(convo, record);
}

/** Adds the notice that we have accepted the other person's message request. */
export function addOutgoingApprovalMessage(
  convo: ConversationModel,
  timestamp: number,
): Promise<MessageModel> {
  return addSingleOutgoingMessage(convo, makeApproval(timestamp));
}

/** Adds the notice that the other person has accepted our message request. */
export function addIncomingApprovalMessage(
  convo: ConversationModel,
  timestamp: number,
  source: string,
): Promise<MessageModel> {
  return addSingleIncomingMessage(convo, { ...makeApproval(timestamp), source });
}

const makeApproval = (timestamp: number): Partial<MessageAttributes> => ({
  sent_at: timestamp,
  messageRequestResponse: {},
  expireTimer: 0,
});

async function addSingleMessage(
  convo: ConversationModel,
  attributes: NewMessageAttributes,
): Promise<MessageModel> {
  const message = new MessageModel(attributes);
  await message.commit();
  updateLastMessage(convo);
  return message;
}

/** Returns our id in this conversation. In many communities it is not our account id. */
async function getOurIdFor(convo: ConversationModel): Promise<string> {
  const room = convo.isOpenGroupV2() ? OpenGroupData.getV2OpenGroupRoom(convo.id) : undefined;
  if (!room?.serverPublicKey || !roomHasBlindEnabled(room)) {
    return UserUtils.getOurPubKeyStrFromCache();
  }
  return findCachedOurBlindedPubkeyOrLookItUp(room.serverPublicKey, await getSodiumRenderer());
}
