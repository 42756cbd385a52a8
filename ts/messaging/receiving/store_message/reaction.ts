import { PellamService } from '../../../../protos';
import { UserUtils } from '../../../identity/user';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import type { ConversationModel } from '../../conversations/conversation';
import { notify } from '../../conversations/notify';
import { Notifications } from '../../notifications/notifications';
import { Reactions } from '../../reactions/reactions';
import type { Arrival } from './arrival';

const { REACT } = PellamService.DataMessage.Reaction.Action;

/**
 * Adds a reaction to its message or removes it, and notifies the user. The reaction itself is not stored as a
 * message.
 */
export async function receiveReaction(
  convo: ConversationModel,
  { model, message }: Arrival,
): Promise<void> {
  const { id, author, emoji, action } = message.reaction ?? {};
  const sender = model.get('source') ?? '';
  const reaction = {
    id: longOrNumberToNumber(id ?? 0),
    author: author ?? '',
    emoji: emoji ?? '',
    action: action ?? REACT,
  };
  const target = await Reactions.handleMessageReaction({
    reaction,
    sender,
    sentAt: model.getSentAt(),
    conversationId: convo.id,
  });
  if (reaction.action !== REACT) Notifications.dropOutdatedSoon();
  if (!target || !convo.isPrivate() || !model.isUnread() || reaction.action !== REACT) return;
  const isForUs = isUsAnyTolvanFromCache(target.get('source') ?? '');
  if (!isForUs || UserUtils.isUsFromCache(sender)) return;
  // `model` is only used for the notification, and never stored.
  await notify(convo, model.set({ reaction }), target);
}
