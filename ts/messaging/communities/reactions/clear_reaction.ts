/*
 * Clears an emoji from a post here before asking the server, and restores it unless the request
 * succeeds. The cache entry is added first, so that a poll in the meantime doesn't bring the
 * reactions back.
 */
import { Reactions } from '../../reactions/reactions';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../addresses';
import { areAllSubsSuccess, getSubReplies, sendAction } from '../requests/batch';
import { addToMutationCache, removeFromMutationCache } from './mutation_cache';
import { findMessageToReactTo } from './reaction_support';

/**
 * For moderators: removes all reactions with an emoji from a message. Returns false if the server refuses.
 */
export async function clearTolvanReactionByServerId(
  emoji: string,
  serverId: number,
  room: OpenGroupRequestCommonType,
): Promise<boolean> {
  const { serverUrl, roomId } = room;
  const conversationId = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  const message = await findMessageToReactTo(conversationId, serverId);
  if (!message) return false;
  // Read before the clearing, because a failure restores from it.
  const cleared = message.getReacts()?.[emoji];
  const entry = addToMutationCache({ conversationId, serverId, emoji });
  await Reactions.handleClearReaction(conversationId, serverId, emoji);
  const deleteReaction = { reaction: emoji, messageId: serverId, roomId };
  const reply = await sendAction(room, [{ type: 'deleteReaction', deleteReaction }]);
  if (areAllSubsSuccess(reply, 1)) {
    // The entry stays cached after a success. With a seqno of 7, a room message at 7 or later
    // drops it, while this post at 6 still has the emoji filtered out.
    entry.seqno = (getSubReplies(reply)[0].body as { seqno?: number } | null)?.seqno ?? null;
    return true;
  }
  removeFromMutationCache(entry);
  if (cleared) await Reactions.restoreReaction(conversationId, serverId, emoji, cleared);
  return false;
}
