import uniq from 'lodash/uniq.js';
import { Data } from '../../data/data';
import { tell } from '../../shared/news';
import { log } from '../../util/logger';
import { updateLastMessage } from '../conversations/last_message';
import { ConvoHub } from '../conversations/registry';
import { cancelUpdatesToDispatch } from '../messages/render_updates';

export interface ExpiredMessageRef {
  conversationKey: string;
  messageId: string;
}

/**
 * Takes them from the screen in any case. Gives false when some are still stored, so that the caller can
 * try again.
 */
export async function destroyMessagesAndUpdateRedux(refs: ExpiredMessageRef[]): Promise<boolean> {
  if (refs.length === 0) return true;
  const ids = refs.map(({ messageId }) => messageId);
  const areGone = await removeFromDatabase(ids);
  cancelUpdatesToDispatch(ids);
  tell(
    'messagesExpired',
    refs.map(({ conversationKey: conversationId, messageId }) => ({ conversationId, messageId })),
  );
  for (const id of uniq(refs.map(({ conversationKey }) => conversationKey))) {
    const convo = ConvoHub.use().get(id);
    if (!convo) continue;
    updateLastMessage(convo);
    await convo.refreshInMemoryDetails();
  }
  return areGone;
}

/** A file that cannot be deleted now has no message any more: the next clean-up finds it. */
async function removeFromDatabase(ids: string[]): Promise<boolean> {
  try {
    const messages = await Data.getMessagesById(ids);
    await Data.removeMessagesByIds(ids);
    for (const message of messages) {
      await message.cleanup().catch(error => log.warn('a file of an expired message stays', error));
    }
    return true;
  } catch (error) {
    log.error('destroyMessages: removeMessagesByIds failed', (error as Error).message);
    return false;
  }
}
