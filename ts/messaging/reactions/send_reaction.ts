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
import { pendingMessages } from '../sending/queue/pending_message_cache';
import { queueSendingJob, sendMessageJob } from '../sending/send_message';
import { hitRateLimit } from './rate_limit';
import { Reactions } from './reactions';

const { REACT, REMOVE } = PellamService.DataMessage.Reaction.Action;
const RECENT_COUNT = 6;

/** Queues for reactions only, one for each conversation, so that reactions don't wait for uploads. */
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
  const isCommunity = convo.isOpenGroupV2();
  const id = isCommunity ? message.get('serverId') : message.getSentAt();
  if (!id) {
    log.warn(`cannot react to ${message.idForLogging()}, which is not sent yet`);
    return undefined;
  }
  const us = isCommunity ? convo.getUsInThatConversation() : UserUtils.getOurPubKeyStrFromCache();
  const action = hasReacted(message, emoji, us) ? REMOVE : REACT;
  if (action === REACT) await updateRecentReactions(getRecentReactions(), emoji);
  const reaction = { id, author: message.get('source') ?? '', emoji, action };
  const isUnsent = message.isBeingSent() || (message.isOutgoing() && message.hasErrors());
  const sending = isUnsent
    ? reactToUnsent(convo, messageId, reaction)
    : reactionQueues.of(convo.id).add(() => sendMessageJob(convo, message, reaction));
  finishBeforeClosing(sending).catch(error =>
    log.warn('sending a reaction failed or took too long:', error),
  );
  return reaction;
}

/**
 * Stores a reaction to a message that we are still sending, and sends it after the message. If the message
 * fails, or the application ends before that, the reaction is sent when the message is sent again.
 */
async function reactToUnsent(
  convo: ConversationModel,
  messageId: string,
  reaction: ReactionRecord,
): Promise<void> {
  const sender = UserUtils.getOurPubKeyStrFromCache();
  await Reactions.handleMessageReaction({ reaction, sender, conversationId: convo.id });
  await queueSendingJob(convo, () => sendAfterMessage(convo, messageId, reaction));
}

/** Sends our stored reactions to a message that is being sent again. Call this after queueing the message. */
export function queueStoredReactions(convo: ConversationModel, message: MessageModel): void {
  if (convo.isOpenGroupV2()) return;
  const us = UserUtils.getOurPubKeyStrFromCache();
  const author = message.get('source') ?? '';
  for (const emoji of Object.keys(message.getReacts() ?? {})) {
    if (!hasReacted(message, emoji, us)) continue;
    const reaction = { id: 0, author, emoji, action: REACT };
    queueSendingJob(convo, () => sendAfterMessage(convo, message.id, reaction)).catch(error =>
      log.warn('sending a stored reaction failed or took too long:', error),
    );
  }
}

/**
 * Sends a reaction to one of our messages, after the message itself was queued. Reads the message's time only
 * now, because recipients find the message by it, and it may change until the files are uploaded. Does
 * nothing if the message has failed or waits for the network: `queueStoredReactions` sends the reaction when
 * the message is sent again.
 */
async function sendAfterMessage(
  convo: ConversationModel,
  messageId: string,
  reaction: ReactionRecord,
): Promise<void> {
  const isQueued = pendingMessages
    .getAllPending()
    .some(({ dbMessageIdentifier }) => dbMessageIdentifier === messageId);
  const message = await StoredMessages.getMessageById(messageId);
  const id = message?.getSentAt();
  if (!message || !id || message.hasErrors() || (message.isBeingSent() && !isQueued)) return;
  await sendMessageJob(convo, message, { ...reaction, id });
}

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
