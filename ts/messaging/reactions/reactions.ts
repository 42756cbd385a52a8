/**
 * Changes the reactions to stored messages. The functions return the message, or undefined if they ignore the
 * reaction.
 */
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import type { ReactionEntry, ReactionList } from '../../shared/message_records';
import { isEmoji } from '../../util/foreign_text';
import { JobQueues } from '../../util/job_queue';
import { log } from '../../util/logger';
import { OpenGroupUtils } from '../communities/addresses';
import { lookForContacts } from '../communities/find_contacts';
import { ConvoHub } from '../conversations/registry';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { noteEarlyReaction, type ReactionChange } from '../receiving/early_changes';
import {
  type CommunityReactions,
  REACTORS_FETCH_COUNT,
  readCommunityReactions,
} from './community_reactions';
import { hitRateLimit } from './rate_limit';
import { applyReaction, type MessageReactions, removeEmoji } from './reaction_list';

const { REACT } = PellamService.DataMessage.Reaction.Action;

export const Reactions = {
  TOLVANReactorsFetchCount: REACTORS_FETCH_COUNT,
  handleMessageReaction,
  handleOpenGroupMessageReactions,
  handleClearReaction,
  restoreReaction,
  hitRateLimit,
};

/**
 * Adds or removes the reaction of any person, including us. Ignores it if the message is not in this
 * conversation.
 *
 * A poll may return a change that this device has sent, if the node's answer got lost. So with `sentAt`, each
 * change of ours is applied only once. Otherwise a reaction that we have removed since would appear again.
 */
async function handleMessageReaction(change: ReactionChange): Promise<MessageModel | undefined> {
  const { reaction, sender, sentAt, conversationId } = change;
  // Only check the emoji of new reactions. Earlier versions have accepted invalid ones, which can still be
  // removed.
  if (reaction.action === REACT && !isEmoji(reaction.emoji)) {
    log.warn('handleMessageReaction: the reaction is not an emoji');
    return undefined;
  }
  return changeReactions(
    conversationId,
    () => findTarget(change),
    ({ attributes }) => {
      const changed = applyReaction(attributes, reaction, sender);
      if (!sentAt || !UserUtils.isUsFromCache(sender)) return changed;
      const { ownReactionTimes = [] } = attributes;
      if (ownReactionTimes.includes(sentAt)) return undefined;
      return { ...(changed ?? attributes), ownReactionTimes: [...ownReactionTimes, sentAt] };
    },
  );
}

/** Replaces all reactions to a message by those that the server reports. */
async function handleOpenGroupMessageReactions(
  conversationId: string,
  serverId: number,
  reactions: CommunityReactions,
): Promise<MessageModel | undefined> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo?.isOpenGroupV2()) {
    log.warn('handleOpenGroupMessageReactions() should only be used in opengroups');
    return undefined;
  }
  return changePost(conversationId, serverId, () => {
    const reacts = readCommunityReactions(reactions, convo.getUsInThatConversation());
    const reactors = Object.values(reacts ?? {}).flatMap(({ senders }) => senders);
    lookForContacts(conversationId, reactors);
    return reacts;
  });
}

/** A moderator has cleared all reactions with an emoji. Removes them from the stored message, too. */
async function handleClearReaction(
  conversationId: string,
  serverId: number,
  emoji: string,
): Promise<MessageModel | undefined> {
  return changePost(conversationId, serverId, reacts => removeEmoji(reacts, emoji));
}

/** Adds cleared reactions again if the server has refused to clear them. */
async function restoreReaction(
  conversationId: string,
  serverId: number,
  emoji: string,
  entry: ReactionEntry,
): Promise<void> {
  await changePost(conversationId, serverId, reacts => ({ [emoji]: entry, ...reacts }));
}

/** Returns the message of a reaction. If it has not arrived yet, stores the reaction for later. */
async function findTarget(change: ReactionChange): Promise<MessageModel | null | undefined> {
  const { conversationId, messageId } = change;
  const { id, author } = change.reaction;
  if (messageId) return StoredMessages.getMessageById(messageId);
  if (OpenGroupUtils.isOpenGroupV2(conversationId)) {
    return StoredMessages.getMessageByServerId(conversationId, id, true);
  }
  const found = (await StoredMessages.getMessagesBySentAt(id)).find(
    message => message.get('source') === author && message.getConversationId() === conversationId,
  );
  if (!found) noteEarlyReaction(change);
  return found;
}

function changePost(
  conversationId: string,
  serverId: number,
  change: (reacts: ReactionList | undefined) => ReactionList | undefined,
): Promise<MessageModel | undefined> {
  return changeReactions(
    conversationId,
    () => StoredMessages.getMessageByServerId(conversationId, serverId, true),
    message => ({ reacts: change(message.getReacts()) }),
  );
}

/**
 * One queue for each conversation, because each change saves all reactions to the message. If two changes
 * loaded the message at the same time, one of them would be lost.
 */
const changes = new JobQueues();

/** Loads the message, changes its reactions and saves them. Does nothing if `change` returns undefined. */
function changeReactions(
  conversationId: string,
  load: () => Promise<MessageModel | null | undefined>,
  change: (message: MessageModel) => MessageReactions | undefined,
): Promise<MessageModel | undefined> {
  return changes.of(conversationId).add(async () => {
    const message = await load();
    if (!message || message.isMarkedAsDeleted()) {
      log.debug('there is no message for this reaction');
      return undefined;
    }
    const changed = change(message);
    if (!changed) {
      log.info('Received duplicate reaction message. Ignoring it');
      return undefined;
    }
    const { reactsIndex = message.getReactsIndex(), reacts } = changed;
    const { ownReactionTimes = message.get('ownReactionTimes') } = changed;
    message.set({ reacts, reactsIndex, ownReactionTimes });
    await message.commit();
    return message;
  });
}
