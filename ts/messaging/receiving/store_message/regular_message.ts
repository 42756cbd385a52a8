/** Fills in the model of a received message, and updates its conversation and sender. */
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import { type MessageQuote, READ_MESSAGE_STATE } from '../../../shared/message_records';
import { PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { notifyTypingNoCommit } from '../../conversations/typing';
import type { CleanDataMessage } from '../data_messages/clean';
import { noteAcceptance } from './acceptance';
import { type Arrival, getReplayedPlaceholder } from './arrival';
import { cutToLimit } from './cut_to_limit';

export async function handleRegularMessage(
  convo: ConversationModel,
  arrival: Arrival,
): Promise<void> {
  const { model, message, envelope } = arrival;
  const author = envelope.getAuthor();
  if (message.quote) model.setQuote(readQuote(message.quote));
  if (message.communityInvitation) model.setCommunityInvitation(message.communityInvitation);
  model.set({
    preview: message.preview.map(preview => ({ ...preview, pending: true })),
    attachments: message.attachments.map(attachment => ({ ...attachment, pending: true })),
    body: cutToLimit(message.body),
    messageHash: envelope.messageHash,
    ...(getReplayedPlaceholder(arrival)?.wasRead && { unread: READ_MESSAGE_STATE.read }),
  });
  if (convo.isOpenGroupV2() && PubKey.isBlinded(author)) {
    const refusedAt = message.blocksCommunityMessageRequests ? model.get('serverTimestamp') : 0;
    const sender = await ConvoHub.use().getOrCreateAndWait(author, 'private');
    await sender.updateBlocksTolvanMsgReqsTimestamp(refusedAt ?? 0);
  }
  await noteAcceptance(convo, model, author);
  await showActivity(convo, arrival);
  notifyTypingNoCommit(convo, { isTyping: false, sender: author });
}

function readQuote({ id, author }: NonNullable<CleanDataMessage['quote']>): MessageQuote {
  const isOurs = isUsAnyTolvanFromCache(author);
  return { timestamp: id, author: isOurs ? UserUtils.getOurPubKeyStrFromCache() : author };
}

async function showActivity(convo: ConversationModel, { model, envelope }: Arrival): Promise<void> {
  // Never use a time in the future, or the chat would stay at the top of the list. If the computer's clock was
  // wrong, the chat may have such a time. Replace it.
  const now = NetworkTime.now();
  const sentAt = Math.min(envelope.getOrderTimeMs(), now);
  const activeAt = convo.getActiveAt();
  const isShown = activeAt && !convo.isHidden();
  if (isShown && sentAt <= activeAt && activeAt < now + DURATION.MINUTES) return;
  convo.setActiveAt(sentAt);
  convo.setLastMessage(model.getNotificationText());
  const { interactionType: type, interactionStatus: status } =
    model.getInteractionNotification() ?? {};
  convo.setLastMessageInteraction(type && status ? { type, status } : null);
  // Show a hidden chat again. If another device of ours has written the message, our configuration does this,
  // but not for blinded ids, which it does not contain. After the deletion of a contact (`activeAt` is 0), do it
  // here, too: the configuration may not contain the contact yet, and this device would add it as hidden.
  const isOurs = UserUtils.isUsFromCache(envelope.getAuthor());
  if (!isOurs || !activeAt || convo.isPrivateAndBlinded()) await convo.unhideIfNeeded(false);
  // Save the chat before the message: after a crash between the two, the message would be dropped as a
  // duplicate, and its chat would stay hidden.
  if (!isShown) await convo.commit();
}
