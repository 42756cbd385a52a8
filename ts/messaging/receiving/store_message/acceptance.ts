/** What follows from somebody's first messages. */
import { Data } from '../../../data/data';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { tell } from '../../../shared/news';
import { PubKey } from '../../../shared/pub_key';
import { addIncomingApprovalMessage } from '../../conversations/add_message';
import type { ConversationModel } from '../../conversations/conversation';
import { notifyOfRequest } from '../../conversations/notify';
import { selectMemberInviteSentOutsideRedux } from '../../groups/loaded_groups';
import { GroupV2Receiver } from '../../groups/receive/control_messages/group_receiver';
import type { MessageModel } from '../../messages/message';

/** Among so many earlier entries of a request, an announced message is looked for. */
const LOOKED_THROUGH = 50;

/** Whoever writes to us has accepted us. */
export async function noteAcceptance(
  convo: ConversationModel,
  model: MessageModel,
  author: string,
): Promise<void> {
  if (!convo.isPrivate() || !model.isIncoming()) return;
  if (convo.isOutgoingRequest()) {
    const orderTime = model.get('serverTimestamp') ?? model.getSentAt() ?? 0;
    // just before the answer that says so
    await addIncomingApprovalMessage(convo, orderTime - 1, author);
  }
  await convo.setDidApproveMe(true);
}

/**
 * Tells of a new message request, once. `stored` is what has just come; later messages of the same person
 * are silent, and bring back no banner that the user has hidden.
 */
export async function announceNewRequest(
  convo: ConversationModel,
  stored: MessageModel[],
): Promise<void> {
  const incoming = stored.filter(model => model.isIncoming());
  if (incoming.length === 0 || !convo.isIncomingRequest()) return;
  const limit = incoming.length + LOOKED_THROUGH;
  const newest = await Data.getLastMessagesByConversation({
    conversationId: convo.id,
    limit,
    skipTimerInit: true,
  });
  const ids = new Set(incoming.map(({ id }) => id));
  if (newest.some(model => isAnnounced(model) && !ids.has(model.id))) return;
  if (Storage.getBoolOr(SettingsKey.hideMessageRequests, false)) tell('messageRequestArrived');
  if (incoming[0].isUnread()) notifyOfRequest(convo, incoming[0]);
}

/** Missed calls and messages that this version can't show do not announce a request. */
const isAnnounced = (model: MessageModel) =>
  model.isIncoming() && !model.get('callNotificationType') && !model.get('unsupportedMessage');

/** The first message of a member counts as its answer to our invitation. */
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
