import { Data } from '../../data/data';
import { StoredMessages } from './stored_messages';

interface Post {
  serverId: number;
  /** When the server received the post, in milliseconds. */
  serverTimestamp: number;
}

/** Returns the server ids of those `posts` that are already stored. */
export async function findStoredPosts(conversationId: string, posts: Post[]): Promise<Set<number>> {
  const times = new Map(posts.map(post => [post.serverId, post.serverTimestamp]));
  const ids = await Data.getMessageIdsFromServerIds([...times.keys()], conversationId);
  const found = new Set<number>();
  for (const message of ids?.length ? await StoredMessages.getMessagesById(ids) : []) {
    const serverId = message.get('serverId') ?? 0;
    // With another time, this is an old message that the server has lost. A new post has its id now, so remove
    // the id from the old one.
    if (message.get('serverTimestamp') === times.get(serverId)) found.add(serverId);
    else await message.set({ serverId: undefined }).commit();
  }
  return found;
}
