import type { ConversationAttributes } from '../shared/conversation_records';
import { ask, type LoadedConversation } from '../shared/questions';
import type { ConversationMemoryDetails, StoredConversation } from '../shared/sql_operations';
import { channels } from './channels';
import { cleanData } from './data_utils';

export const conversationData = {
  /** Changes the passed object, so pass a copy. */
  async saveConversation(attributes: ConversationAttributes): Promise<ConversationMemoryDetails> {
    const record = cleanData(attributes) as StoredConversation;
    // −Infinity means that the conversation was never active. The database cannot store it.
    if (record.active_at === Number.NEGATIVE_INFINITY) record.active_at = Date.now();
    return channels.saveConversation(record);
  },

  async getConversationById(id: string): Promise<LoadedConversation | undefined> {
    const record = await channels.getConversationById(id);
    return record ? buildConversation(record) : undefined;
  },

  async getAllConversations(): Promise<LoadedConversation[]> {
    const records = await channels.getAllConversations();
    return records.filter(({ id }) => id && typeof id === 'string').map(buildConversation);
  },

  async removeConversation(id: string): Promise<void> {
    const conversation = await conversationData.getConversationById(id);
    if (!conversation) return;
    await channels.removeConversation(id);
    await conversation.cleanup();
  },
};

function buildConversation(record: StoredConversation): LoadedConversation {
  return ask().buildConversation(record as ConversationAttributes);
}
