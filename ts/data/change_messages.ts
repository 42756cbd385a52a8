/** Saves and removes messages. The main process removes their files, too. */
import type { MessageAttributes } from '../shared/message_records';
import { ask } from '../shared/questions';
import type { MessageChange, StoredMessage } from '../shared/sql_operations';
import { channels } from './channels';
import { cleanData } from './data_utils';
import type { LoadOptions } from './load_messages';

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

  async removeMessages(ids: string[]): Promise<void> {
    if (ids.length > 0) await channels.removeMessagesByIds(ids);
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
