/** Saves and removes messages. The main process also removes their files. */

import { getCallbacks } from '../shared/callbacks';
import type { MessageAttributes } from '../shared/message_records';
import type { MessageChange, StoredMessage } from '../shared/sql_operations';
import { channels } from './channels';
import { cleanData } from './data_utils';

export const messageChanges = {
  /** Saves a message and returns its id. Changes the passed object, so pass a copy. */
  async saveMessage(attributes: MessageAttributes): Promise<string> {
    const id = await channels.saveMessage(toRecord(attributes));
    getCallbacks().checkExpiringMessages();
    return id;
  },

  /** Saves messages. Changes the passed objects, so pass copies. */
  async saveMessages(attributes: MessageAttributes[]): Promise<void> {
    await channels.saveMessages(attributes.map(toRecord));
    if (attributes.length > 0) getCallbacks().checkExpiringMessages();
  },

  /**
   * Writes only the given fields. Returns the merged records of the messages that still exist. Changes the
   * passed objects, so pass copies.
   */
  async updateMessages(changes: MessageChange[]): Promise<MessageAttributes[]> {
    const merged = await channels.updateMessages(changes.map(toRecord));
    if (merged.length > 0) getCallbacks().checkExpiringMessages();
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

/**
 * Removes `skipTimerInit`, an option for loading messages without setting when they expire. If it were saved
 * with a disappearing message, the message would never get its expiry time.
 */
function toRecord(attributes: MessageChange): StoredMessage {
  const record = cleanData(attributes) as StoredMessage & { skipTimerInit?: boolean };
  delete record.skipTimerInit;
  return record;
}
