import groupBy from 'lodash/groupBy.js';
import { Data } from '../../data/data';
import { log } from '../../util/logger';
import { updateLastMessageNow } from '../conversations/last_message';
import { ConvoHub } from '../conversations/registry';
import { tellOfGoneMessages } from '../conversations/remove_message';
import { refreshInMemoryDetails } from '../conversations/unread_details';

export interface ExpiredMessageRef {
  conversationKey: string;
  messageId: string;
}

/**
 * Removes messages from the database and from the screen. If the database fails, removes them only from the
 * screen, and returns false, so that the caller can try again.
 */
export async function destroyMessagesAndUpdateRedux(refs: ExpiredMessageRef[]): Promise<boolean> {
  if (refs.length === 0) return true;
  const ids = refs.map(({ messageId }) => messageId);
  const areGone = await removeFromDatabase(ids);
  const byConversation = Object.entries(groupBy(refs, 'conversationKey'));
  for (const [conversationId, gone] of byConversation) {
    tellOfGoneMessages({ conversationId, messageIds: gone.map(({ messageId }) => messageId) });
  }
  for (const [id] of byConversation) {
    const convo = ConvoHub.use().get(id);
    if (!convo) continue;
    await updateLastMessageNow(convo);
    await refreshInMemoryDetails(convo);
  }
  return areGone;
}

async function removeFromDatabase(ids: string[]): Promise<boolean> {
  try {
    await Data.removeMessagesByIds(ids);
    return true;
  } catch (error) {
    log.error('destroyMessages: removeMessagesByIds failed', (error as Error).message);
    return false;
  }
}
