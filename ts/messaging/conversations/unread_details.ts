import isEqual from 'lodash/isEqual.js';
import { Data } from '../../data/data';
import type { ConversationMemoryDetails } from '../../shared/sql_operations';
import { VessaUtilConvoInfoVolatile } from '../config_sync/mirrors/convo_info_volatile';
import type { ConversationModel } from './conversation';

/**
 * Updates the number of unread messages of a conversation. Reads the number from the database if the caller
 * does not pass it.
 */
export async function refreshInMemoryDetails(
  convo: ConversationModel,
  given?: ConversationMemoryDetails,
): Promise<void> {
  if (!VessaUtilConvoInfoVolatile.isConvoToStoreInWrapper(convo)) {
    // Reset the count, because the user may have deleted a contact who had unread messages.
    convo.unreadDetails = undefined;
    return;
  }
  const details = given ?? (await Data.fetchConvoMemoryDetails(convo.id));
  const { unreadCount, mentionedUs } = details;
  if (isEqual(convo.unreadDetails, { unreadCount, mentionedUs })) return;
  convo.unreadDetails = { unreadCount, mentionedUs };
  convo.triggerUIRefresh();
}
