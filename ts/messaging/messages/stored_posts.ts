import { Data } from '../../data/data';
import { StoredMessages } from './stored_messages';

interface Post {
  serverId: number;
  /** When the server received the post, in milliseconds. */
  serverTimestamp: number;
}

/**
 * Returns the server ids of those `posts` that are already stored. A server that has lost data may give the
 * id of a lost post to a new one. In that case, removes the id from the lost post, so that reactions and
 * deletions reach the new one.
 */
export async function findStoredPosts(conversationId: string, posts: Post[]): Promise<Set<number>> {
  const times = new Map(posts.map(post => [post.serverId, post.serverTimestamp]));
  const ids = await Data.getMessageIdsFromServerIds([...times.keys()], conversationId);
  const found = new Set<number>();
  for (const message of ids?.length ? await StoredMessages.getMessagesById(ids) : []) {
    const serverId = message.get('serverId') ?? 0;
    if (message.get('serverTimestamp') === times.get(serverId)) found.add(serverId);
    else await message.set({ serverId: undefined }).commit();
  }
  return found;
}
