import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import { getRecentReactions, saveRecentReactions } from '../../data/storage';
import { UserUtils } from '../../identity/user';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import type { MessageModel } from '../messages/message';
import type { ReactionRecord } from '../sending/content/visible_messages';
import { sendMessageJob } from '../sending/send_from_conversation';
import { hitRateLimit } from './rate_limit';

const { REACT, REMOVE } = PellamService.DataMessage.Reaction.Action;
const RECENT_COUNT = 6;

/** With an emoji that we have on the message already, takes it away. Gives what is sent, or nothing. */
export async function sendMessageReaction(
  messageId: string,
  emoji: string,
): Promise<ReactionRecord | undefined> {
  const message = await Data.getMessageById(messageId);
  const convo = message?.getConversation();
  if (!message || !convo?.hasReactions()) {
    log.warn(`nobody can react to message ${messageId}`);
    return undefined;
  }
  if (hitRateLimit()) {
    ToastUtils.pushRateLimitHitReactions();
    return undefined;
  }
  const isCommunity = convo.isOpenGroupV2();
  const id = isCommunity ? message.get('serverId') : message.getSentAt();
  if (!id) {
    log.warn(`${message.idForLogging()} is not sent yet`);
    return undefined;
  }
  const us = isCommunity ? convo.getUsInThatConversation() : UserUtils.getOurPubKeyStrFromCache();
  const action = hasReacted(message, emoji, us) ? REMOVE : REACT;
  if (action === REACT) await updateRecentReactions(getRecentReactions(), emoji);
  const reaction = { id, author: message.get('source') ?? '', emoji, action };
  // after the messages that wait
  convo
    .queueJob(() => sendMessageJob(convo, message, reaction))
    .catch(error => log.warn('a reaction takes too long, others go first', error));
  return reaction;
}

/** The newest first. */
export async function updateRecentReactions(recent: string[], emoji: string): Promise<void> {
  if (recent[0] === emoji) return;
  const others = recent.filter(other => other !== emoji);
  await saveRecentReactions([emoji, ...others].slice(0, RECENT_COUNT));
}

function hasReacted(message: MessageModel, emoji: string, us: string): boolean {
  const reacts = message.getReacts() ?? {};
  return Object.hasOwn(reacts, emoji) && reacts[emoji].senders.includes(us);
}
