/** Some messages say more than their text: whoever writes to us has accepted us. */
import { Data } from '../../../data/data';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { MessageDirection } from '../../../shared/message_records';
import { tell } from '../../../shared/news';
import { PubKey } from '../../../shared/pub_key';
import { addIncomingApprovalMessage } from '../../conversations/add_message';
import type { ConversationModel } from '../../conversations/conversation';
import { selectMemberInviteSentOutsideRedux } from '../../groups/loaded_groups';
import { GroupV2Receiver } from '../../groups/receive/control_messages/group_receiver';
import type { MessageModel } from '../../messages/message';

/** A stranger's first words; later ones bring back no banner that the user has sent away. */
const FIRST_MESSAGES = 2;

export async function toggleMsgRequestBannerIfNeeded(
  convo: ConversationModel,
  model: MessageModel,
  author: string,
): Promise<void> {
  if (!convo.isPrivate() || !model.isIncoming()) return;
  if (convo.isIncomingRequest() && Storage.getBoolOr(SettingsKey.hideMessageRequests, false)) {
    const count = await Data.getMessageCountByType(convo.id, MessageDirection.incoming);
    if (count < FIRST_MESSAGES) tell('messageRequestArrived');
  }
  if (convo.isOutgoingRequest()) {
    const orderTime = model.get('serverTimestamp') ?? model.getSentAt() ?? 0;
    // just before the answer that says so
    await addIncomingApprovalMessage(convo, orderTime - 1, author);
  }
  await convo.setDidApproveMe(true);
}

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
