/** Lets the messages of a conversation be stored one after the other, and each only once. */
import { PellamService } from '../../../../protos';
import { Data } from '../../../data/data';
import { UserUtils } from '../../../identity/user';
import { log } from '../../../util/logger';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { isUsAnyTolvanFromCache } from '../../communities/blinded_ids';
import type { ConversationModel } from '../../conversations/conversation';
import { throttledNotify } from '../../conversations/notify';
import type { MessageModel } from '../../messages/message';
import { Reactions } from '../../reactions/reactions';
import type { BaseDecodedEnvelope } from '../envelopes';
import { handleMessageJob } from '../store_message/handle_message_job';
import { queueStoring } from '../store_message/queue_storing';
import type { CleanDataMessage } from './clean';

const { REACT } = PellamService.DataMessage.Reaction.Action;

export function handleSwarmMessage(
  model: MessageModel,
  message: CleanDataMessage,
  convo: ConversationModel,
  envelope: BaseDecodedEnvelope,
): void {
  // The duplicate check is part of the queued job. Done before queueing, it would miss a first
  // copy that is still waiting to be stored.
  queueStoring(convo, () => receive(model, message, convo, envelope));
}

async function receive(
  model: MessageModel,
  message: CleanDataMessage,
  convo: ConversationModel,
  envelope: BaseDecodedEnvelope,
): Promise<void> {
  // Outside communities a reaction is finished here, without the duplicate check and without being
  // stored as a message. In communities, a message with a reaction goes on like any other.
  if (message.reaction && !convo.isOpenGroupV2()) {
    await receiveReaction(model, message.reaction, convo);
    return;
  }
  const source = model.get('source') ?? '';
  // A copy is recognised by its author and sending time, whatever its hash. If a message sent at
  // 5000 is stored, a second one from the same author with the time 5000 is dropped.
  if (await isSwarmMessageDuplicate({ source, sentAt: envelope.sentAtMs })) {
    log.info('Received duplicate message. Dropping it.');
    return;
  }
  await handleMessageJob(model, convo, message, envelope);
}

/** It changes the message that it is for, and is none itself. */
async function receiveReaction(
  model: MessageModel,
  { id, author, emoji, action }: PellamService.DataMessage.Reaction,
  convo: ConversationModel,
): Promise<void> {
  const sender = model.get('source') ?? '';
  // Absent fields get defaults, so a reaction without an action counts as added, not as removed.
  const reaction = {
    id: longOrNumberToNumber(id ?? 0),
    author: author ?? '',
    emoji: emoji ?? '',
    action: action ?? REACT,
  };
  const target = await Reactions.handleMessageReaction({
    reaction,
    sender,
    conversationId: convo.id,
  });
  // Removed reactions, reactions in groups and those already read cause no notification.
  const isNews = convo.isPrivate() && model.isUnread() && reaction.action === REACT;
  if (!target || !isNews) return;
  // the notification is made from this model, which is never stored
  model.set({ reaction });
  // Only a reaction by somebody else to a message of ours is worth a notification.
  const isForUs = isUsAnyTolvanFromCache(target.get('source') ?? '');
  if (isForUs && !UserUtils.isUsFromCache(sender)) throttledNotify(convo, model);
}

export async function isSwarmMessageDuplicate({
  source,
  sentAt,
}: {
  source: string;
  sentAt: number;
}): Promise<boolean> {
  try {
    const found = await Data.getMessagesBySenderAndSentAt([{ source, timestamp: sentAt }]);
    return Boolean(found?.length);
  } catch (error) {
    log.error('isSwarmMessageDuplicate error:', error);
    // If the lookup fails, the message counts as new. It may then be stored twice, but it isn't
    // lost.
    return false;
  }
}
