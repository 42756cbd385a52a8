import type { ConversationAttributes } from '../shared/conversation_records';
import type { ConversationMemoryDetails, StoredConversation } from '../shared/sql_operations';
import { attachmentFolder } from './attachment_folder';
import { channels } from './channels';
import { cleanData } from './data_utils';

export const conversationData = {
  /** Saves a conversation. Changes the passed object, so pass a copy. */
  async saveConversation(attributes: ConversationAttributes): Promise<ConversationMemoryDetails> {
    const record = cleanData(attributes) as StoredConversation;
    // −Infinity means that the conversation was never active. The database cannot store it, so use the
    // current time.
    if (record.active_at === Number.NEGATIVE_INFINITY) record.active_at = Date.now();
    return channels.saveConversation(record);
  },

  async getConversationById(id: string): Promise<ConversationAttributes | undefined> {
    return ((await channels.getConversationById(id)) as ConversationAttributes | null) ?? undefined;
  },

  async getAllConversations(): Promise<ConversationAttributes[]> {
    const records = await channels.getAllConversations();
    return records.filter(({ id }) => id && typeof id === 'string') as ConversationAttributes[];
  },

  /** Deletes a conversation and the files of its pictures. */
  async removeConversation(id: string): Promise<void> {
    const record = await conversationData.getConversationById(id);
    if (!record) return;
    await channels.removeConversation(id);
    const paths = [record.avatarInProfile, record.fallbackAvatarInProfile];
    await Promise.all(paths.map(path => path && attachmentFolder.deleteOnDisk(path)));
  },
};
