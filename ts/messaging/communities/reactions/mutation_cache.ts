/**
 * Caches which reactions a moderator has removed, until the server's responses include the removal. Otherwise
 * an older response would show the reactions again.
 */

import pickBy from 'lodash/pickBy.js';
import pull from 'lodash/pull.js';
import type { CommunityReactions } from '../../reactions/community_reactions';
import { Reactions } from '../../reactions/reactions';
import { OpenGroupUtils } from '../addresses';

interface MutationCacheEntry {
  conversationId: string;
  serverId: number;
  emoji: string;
  /** The server's number of this change. Null until the server has confirmed it. */
  seqno: number | null;
}

const cache: MutationCacheEntry[] = [];

/**
 * Hides reactions that we remove as a moderator, until the server's responses no longer include them. When the
 * server has confirmed the removal, set `seqno` of the returned entry.
 */
export function addToMutationCache(entry: Omit<MutationCacheEntry, 'seqno'>): MutationCacheEntry {
  const added = { ...entry, seqno: null };
  cache.push(added);
  return added;
}

export function removeFromMutationCache(entry: MutationCacheEntry): void {
  pull(cache, entry);
}

/**
 * Stores the reactions that the server reports for a message, except those that we have removed as a
 * moderator.
 */
export async function processMessagesUsingCache(
  serverUrl: string,
  roomId: string,
  { id, seqno = 0, reactions }: { id: number; seqno?: number; reactions: CommunityReactions },
): Promise<void> {
  const conversationId = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  const ofRoom = cache.filter(entry => entry.conversationId === conversationId);
  pull(cache, ...ofRoom.filter(entry => entry.seqno !== null && entry.seqno <= seqno));
  const isCleared = (key: string) => {
    const entry = cache.find(
      ({ emoji, ...clear }) =>
        clear.conversationId === conversationId &&
        clear.serverId === id &&
        (key === emoji || key === encodeURIComponent(emoji)),
    );
    if (entry) pull(cache, entry);
    return entry !== undefined;
  };
  const left = pickBy(reactions, (_, key) => !isCleared(key));
  await Reactions.handleOpenGroupMessageReactions(conversationId, id, left);
}
