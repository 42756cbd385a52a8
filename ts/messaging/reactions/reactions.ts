/** Puts reactions on stored messages. All of it gives the message, or nothing when the reaction does not count. */
import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import type { ReactionEntry } from '../../shared/message_records';
import { isEmoji } from '../../util/foreign_text';
import { log } from '../../util/logger';
import { OpenGroupUtils } from '../communities/addresses';
import { lookForContacts } from '../communities/find_contacts';
import { ConvoHub } from '../conversations/registry';
import type { MessageModel } from '../messages/message';
import type { ReactionRecord } from '../sending/content/visible_messages';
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

/** The message has to stand in the conversation that the reaction came in. */
async function handleMessageReaction({
  reaction,
  sender,
  conversationId,
}: {
  reaction: ReactionRecord;
  sender: string;
  conversationId: string;
}): Promise<MessageModel | undefined> {
  // what an earlier version has accepted can still be taken back
  if (reaction.action === REACT && !isEmoji(reaction.emoji)) {
    log.warn('handleMessageReaction: the reaction is no emoji');
    return undefined;
  }
  const message = await findTarget(reaction, conversationId);
  if (!message || message.isMarkedAsDeleted()) {
    log.debug('there is no message for this reaction', reaction.id);
    return undefined;
  }
  const changed = applyReaction(message.attributes, reaction, sender);
  if (!changed) {
    log.info('Received duplicate reaction message. Ignoring it');
    return undefined;
  }
  return save(message, changed);
}

/** Takes over all that the server knows. */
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
  const message = await Data.getMessageByServerId(conversationId, serverId, true);
  if (!message || message.isMarkedAsDeleted()) return undefined;
  const reacts = readCommunityReactions(reactions, convo.getUsInThatConversation());
  const reactors = Object.values(reacts ?? {}).flatMap(({ senders }) => senders);
  lookForContacts(conversationId, reactors);
  return save(message, { reacts });
}

/** A moderator has taken all reactions with this emoji away. */
async function handleClearReaction(
  conversationId: string,
  serverId: number,
  emoji: string,
): Promise<MessageModel | undefined> {
  const message = await Data.getMessageByServerId(conversationId, serverId, true);
  return message ? save(message, { reacts: removeEmoji(message.getReacts(), emoji) }) : undefined;
}

/** The server has refused to clear it. */
async function restoreReaction(
  conversationId: string,
  serverId: number,
  emoji: string,
  entry: ReactionEntry,
): Promise<void> {
  const message = await Data.getMessageByServerId(conversationId, serverId, true);
  if (message) await save(message, { reacts: { [emoji]: entry, ...message.getReacts() } });
}

async function findTarget(
  { id, author }: ReactionRecord,
  conversationId: string,
): Promise<MessageModel | null | undefined> {
  if (OpenGroupUtils.isOpenGroupV2(conversationId)) {
    return Data.getMessageByServerId(conversationId, id, true);
  }
  return (await Data.getMessagesBySentAt(id)).find(
    message => message.get('source') === author && message.getConversationId() === conversationId,
  );
}

async function save(message: MessageModel, changes: MessageReactions): Promise<MessageModel> {
  const { reactsIndex = message.getReactsIndex(), reacts } = changes;
  message.set({ reacts, reactsIndex });
  await message.commit();
  return message;
}
