import { Data } from '../../data/data';
import type { ConversationAttributes } from '../../shared/conversation_records';
import { log } from '../../util/logger';
import { VessaUtilContact } from '../config_sync/mirrors/contacts';
import { VessaUtilConvoInfoVolatile } from '../config_sync/mirrors/convo_info_volatile';
import { ConversationModel } from './conversation';
import { ConvoHub } from './registry';

/** Loads all conversations. Call it once when the page starts, after the configuration has been loaded. */
export function loadConversations(): Promise<void> {
  return ConvoHub.use().load(fetchConversations, buildConversation);
}

/** For a new account: starts with an empty list of conversations. */
export function loadNoConversations(): Promise<void> {
  return ConvoHub.use().load(async () => [], buildConversation);
}

const buildConversation = (record: ConversationAttributes) => new ConversationModel(record);

/**
 * Reads all conversations from the database, together with what our configuration contains about them. Needs
 * only a few queries, however many conversations there are.
 */
async function fetchConversations(): Promise<ConversationModel[]> {
  const start = performance.now();
  const [records] = await Promise.all([
    Data.getAllConversations(),
    VessaUtilContact.fillCache(),
    VessaUtilContact.loadFollowedDeletions(),
    VessaUtilConvoInfoVolatile.fillCache(),
  ]);
  const conversations = records.map(buildConversation);
  for (const convo of conversations) {
    if (!VessaUtilConvoInfoVolatile.isConvoToStoreInWrapper(convo)) continue;
    const { unreadCount = 0, mentionedUs = false } = convo.attributes;
    convo.unreadDetails = { unreadCount, mentionedUs };
  }
  log.info(
    `loaded ${conversations.length} conversations in ${Math.round(performance.now() - start)}ms`,
  );
  return conversations;
}
