/**
 * What a moderator clears here goes at once, but a poll that the server answered before brings it back.
 * So each clear is remembered until the server's state is known to contain it.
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
  /** the server's number of this change, once it has confirmed it */
  seqno: number | null;
}

const cache: MutationCacheEntry[] = [];

/** Gives the entry, whose `seqno` the caller adds. */
export function addToMutationCache(entry: Omit<MutationCacheEntry, 'seqno'>): MutationCacheEntry {
  const added = { ...entry, seqno: null };
  cache.push(added);
  return added;
}

export function removeFromMutationCache(entry: MutationCacheEntry): void {
  pull(cache, entry);
}

/** Puts on the stored message what the server tells of its reactions. */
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
