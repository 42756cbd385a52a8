/**
 * Handles the first message of a person: it may accept our message request or our invitation to a group, or
 * be a message request itself.
 */

import { tell } from '../../../shared/events';
import { PubKey } from '../../../shared/pub_key';
import { addIncomingApprovalMessage } from '../../conversations/add_message';
import type { ConversationModel } from '../../conversations/conversation';
import { notifyOfRequest } from '../../conversations/notify';
import { selectMemberInviteSentOutsideRedux } from '../../groups/loaded_groups';
import { GroupV2Receiver } from '../../groups/receive/control_messages/group_receiver';
import type { MessageModel } from '../../messages/message';
import { StoredMessages } from '../../messages/stored_messages';

/**
 * How many of a chat's newest messages are searched, for our message request or for earlier messages of a request
 * to us.
 */
const LOOKED_THROUGH = 50;

/**
 * Records that the author of a direct message has accepted our message request, or that we have accepted a person
 * by writing to them on another device.
 */
export async function noteAcceptance(
  convo: ConversationModel,
  model: MessageModel,
  author: string,
): Promise<void> {
  if (model.isOutgoing() && PubKey.is05Pubkey(convo.id)) await convo.setIsApproved(true);
  if (!convo.isPrivate() || !model.isIncoming()) return;
  if (await hasSentRequest(convo)) {
    const orderTime = model.get('serverTimestamp') ?? model.getSentAt() ?? 0;
    // Date the notice just before the reply, so that it is shown above the reply.
    await addIncomingApprovalMessage(convo, orderTime - 1, author);
  }
  await convo.setDidApproveMe(true);
}

/** Returns true if we have sent a message request that the other person has not accepted yet. */
export async function hasSentRequest(convo: ConversationModel): Promise<boolean> {
  if (!convo.isOutgoingRequest() || !convo.isApproved()) return false;
  const newest = await StoredMessages.getLastMessagesByConversation({
    conversationId: convo.id,
    limit: LOOKED_THROUGH,
    skipTimerInit: true,
  });
  // There may be none of ours: if another device has sent the request, this one may not have stored it yet.
  const ours = newest.filter(message => message.isOutgoing());
  return ours.length === 0 || ours.some(message => message.get('sent') && !message.hasErrors());
}

/**
 * Notifies the user of a new message request, but not of later messages of the same person. `stored` are the
 * messages that have just arrived.
 */
export async function announceNewRequest(
  convo: ConversationModel,
  stored: MessageModel[],
): Promise<void> {
  const incoming = stored.filter(model => model.isIncoming());
  if (incoming.length === 0 || !convo.isIncomingRequest()) return;
  const limit = incoming.length + LOOKED_THROUGH;
  const newest = await StoredMessages.getLastMessagesByConversation({
    conversationId: convo.id,
    limit,
    skipTimerInit: true,
  });
  const ids = new Set(incoming.map(({ id }) => id));
  if (newest.some(model => isAnnounced(model) && !ids.has(model.id))) return;
  tell('messageRequestArrived');
  if (incoming[0].isUnread()) notifyOfRequest(convo, incoming[0]);
}

/**
 * Returns true if the user is notified of a message request by this message. Missed calls and messages that
 * we can't show cause no such notification.
 */
const isAnnounced = (model: MessageModel) =>
  model.isIncoming() && !model.get('callNotificationType') && !model.get('unsupportedMessage');

/**
 * If an invited member writes to the group before their answer to the invitation arrives, marks the
 * invitation as accepted.
 */
export async function handleMessageFromPendingMember(
  convo: ConversationModel,
  model: MessageModel,
  author: string,
): Promise<void> {
  const groupPk = convo.id;
  const isPending =
    PubKey.is03Pubkey(groupPk) &&
    PubKey.is05Pubkey(author) &&
    model.isIncoming() &&
    convo.weAreAdminUnblinded() &&
    convo.getGroupMembers().includes(author) &&
    selectMemberInviteSentOutsideRedux(author, groupPk);
  if (!isPending) return;
  await GroupV2Receiver.handleGroupUpdateInviteResponseMessage({
    groupPk,
    author,
    change: { isApproved: true },
    answeredAtMs: model.getSentAt() ?? 0,
  });
}
