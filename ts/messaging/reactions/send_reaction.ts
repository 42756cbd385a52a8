import { PellamService } from '../../../protos';
import { getRecentReactions, saveRecentReactions } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { ToastUtils } from '../../shared/notices';
import { JobQueues } from '../../util/job_queue';
import { log } from '../../util/logger';
import { finishBeforeClosing } from '../../util/unfinished_work';
import type { ConversationModel } from '../conversations/conversation';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import type { ReactionRecord } from '../sending/content/visible_messages';
import { sendMessageJob } from '../sending/send_message';
import { hitRateLimit } from './rate_limit';
import { Reactions } from './reactions';

const { REACT, REMOVE } = PellamService.DataMessage.Reaction.Action;
const RECENT_COUNT = 6;

/**
 * One queue for each message, so that changes of a reaction arrive in order. The queues are separate from those
 * of messages, because reactions need not wait for uploads, or for a community server that hangs.
 */
const reactionQueues = new JobQueues();

/**
 * Adds our reaction to a message, or removes it if we have already reacted with this emoji. Returns the
 * reaction that is sent, or undefined if it was refused.
 */
export async function sendMessageReaction(
  messageId: string,
  emoji: string,
): Promise<ReactionRecord | undefined> {
  const message = await StoredMessages.getMessageById(messageId);
  const convo = message?.getConversation();
  if (!message || !convo?.hasReactions()) {
    log.warn(`reacting to message ${messageId} is not possible`);
    return undefined;
  }
  if (convo.isBlocked()) {
    ToastUtils.pushUnblockToSend();
    return undefined;
  }
  if (hitRateLimit()) {
    ToastUtils.pushRateLimitHitReactions();
    return undefined;
  }
  const id = getReactionTarget(convo, message) ?? 0;
  if (!id && !isUnsent(message)) {
    log.warn(`cannot react to ${message.idForLogging()}, which has no id on the server`);
    return undefined;
  }
  const us = getReactor(convo);
  const action = hasReacted(message, emoji, us) ? REMOVE : REACT;
  if (action === REACT) await updateRecentReactions(getRecentReactions(), emoji);
  const reaction = { id, author: message.get('source') ?? '', emoji, action };
  const isWaiting = convo.isOpenGroupV2() ? !id : isUnsent(message);
  const sending = isWaiting
    ? reactToUnsent(convo, messageId, reaction)
    : send(convo, message, reaction);
  finishBeforeClosing(sending).catch(error =>
    log.warn('sending a reaction failed or took too long:', error),
  );
  return reaction;
}

/**
 * Only stores a reaction to a message of ours that is still being sent or has failed. It is sent after the
 * message, because others would ignore it before.
 */
async function reactToUnsent(
  convo: ConversationModel,
  messageId: string,
  reaction: ReactionRecord,
): Promise<void> {
  const message = await Reactions.handleMessageReaction({
    reaction,
    sender: getReactor(convo),
    conversationId: convo.id,
    messageId,
  });
  // The message may have been sent in the meantime, without the reaction.
  if (message && !isUnsent(message)) await send(convo, message, reaction);
}

/**
 * Sends our reactions to a message that has just been sent. Until now, they were only stored here, or
 * belonged to a second copy of the post on the community's server.
 */
export async function sendStoredReactions(messageId: string): Promise<void> {
  const message = await StoredMessages.getMessageById(messageId);
  const convo = message?.getConversation();
  if (!message || !convo) return;
  const us = getReactor(convo);
  const [id, author] = [getReactionTarget(convo, message) ?? 0, message.get('source') ?? ''];
  const emojis = Object.keys(message.getReacts() ?? {});
  const ours = emojis.filter(emoji => hasReacted(message, emoji, us));
  await Promise.all(ours.map(emoji => send(convo, message, { id, author, emoji, action: REACT })));
}

const send = (convo: ConversationModel, message: MessageModel, reaction: ReactionRecord) =>
  reactionQueues.of(message.id).add(async () => {
    // While the reaction was queued, a poll may have replaced the server id of a post that was sent twice.
    const current = await StoredMessages.getMessageById(message.id);
    const id = (current && getReactionTarget(convo, current)) ?? reaction.id;
    await sendMessageJob(convo, message, { ...reaction, id });
  });

/** Returns the number by which a reaction names its message. */
const getReactionTarget = (convo: ConversationModel, message: MessageModel) =>
  convo.isOpenGroupV2() ? message.get('serverId') : message.getSentAt();

/** Returns the id under which our reactions in this conversation are stored. */
const getReactor = (convo: ConversationModel) =>
  convo.isOpenGroupV2() ? convo.getUsInThatConversation() : UserUtils.getOurPubKeyStrFromCache();

/** Returns true for a message of ours that others don't have yet. */
const isUnsent = (message: MessageModel) =>
  message.isBeingSent() || (message.isOutgoing() && message.hasErrors());

/** Moves an emoji to the start of the list of recent reactions. */
export async function updateRecentReactions(recent: string[], emoji: string): Promise<void> {
  if (recent[0] === emoji) return;
  const others = recent.filter(other => other !== emoji);
  await saveRecentReactions([emoji, ...others].slice(0, RECENT_COUNT));
}

function hasReacted(message: MessageModel, emoji: string, us: string): boolean {
  const reacts = message.getReacts() ?? {};
  return Object.hasOwn(reacts, emoji) && reacts[emoji].senders.includes(us);
}
