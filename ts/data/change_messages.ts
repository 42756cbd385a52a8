/** Saves and removes messages, and the files of those that go. */
import type { MessageAttributes } from '../shared/message_records';
import { ask } from '../shared/questions';
import type { MessageChange, StoredMessage } from '../shared/sql_operations';
import { channels } from './channels';
import { cleanData } from './data_utils';
import { type LoadOptions, messageLoaders } from './load_messages';

export const messageChanges = {
  /** Changes the given record: hand over a copy. */
  async saveMessage(attributes: MessageAttributes): Promise<string> {
    const id = await channels.saveMessage(toRecord(attributes));
    ask().checkExpiringMessages();
    return id;
  },

  /** Changes the given records: hand over copies. */
  async saveMessages(attributes: MessageAttributes[]): Promise<void> {
    await channels.saveMessages(attributes.map(toRecord));
    if (attributes.length > 0) ask().checkExpiringMessages();
  },

  /**
   * Writes only the given fields, and gives the merged records of the messages that are still there.
   * Changes the given records: hand over copies.
   */
  async updateMessages(changes: MessageChange[]): Promise<MessageAttributes[]> {
    const merged = await channels.updateMessages(changes.map(toRecord));
    if (merged.length > 0) ask().checkExpiringMessages();
    return merged as MessageAttributes[];
  },

  async removeMessage(id: string): Promise<void> {
    const message = await messageLoaders.getMessageById(id, true);
    if (!message) return;
    await channels.removeMessage(id);
    await message.cleanup();
  },

  async removeMessages(ids: string[]): Promise<void> {
    const messages = await messageLoaders.getMessagesById(ids);
    if (messages.length === 0) return;
    await channels.removeMessagesByIds(messages.map(({ id }) => id));
    await Promise.all(messages.map(message => message.cleanup()));
  },

  /** Hides the messages at once. The main process erases them and their files in the background. */
  async removeAllMessagesInConversation(conversationId: string): Promise<void> {
    await channels.removeAllMessagesInConversation(conversationId);
  },
};

/** How a message was loaded is not stored with it: its countdown would not start at the next load either. */
function toRecord(attributes: MessageChange): StoredMessage {
  const record = cleanData(attributes) as StoredMessage & LoadOptions;
  delete record.skipTimerInit;
  return record;
}
