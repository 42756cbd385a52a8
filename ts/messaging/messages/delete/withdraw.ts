import { MessageQueue } from '../../sending/queue/message_queue';
import { markAsFailed } from '../../sending/save_result';
import type { MessageModel } from '../message';
import { StoredMessages } from '../stored_messages';

/**
 * Removes unsent messages from the sending queue, and waits if one is already being sent. Returns all
 * messages in their current state, which tells where they have to be deleted.
 */
export async function withdrawMessages(selected: MessageModel[]): Promise<{
  messages: MessageModel[];
  /**
   * Call it if the messages are not deleted after all. Marks those that were not sent as failed, so that they
   * can be sent again.
   */
  keepAsFailed(): Promise<void>;
}> {
  const unsent = selected.filter(message => message.isBeingSent());
  if (unsent.length === 0) return { messages: selected, keepAsFailed: async () => {} };
  await MessageQueue.use().withdraw(unsent.map(({ id }) => id));
  const messages = await StoredMessages.getMessagesById(selected.map(({ id }) => id));
  return {
    messages,
    keepAsFailed: () => keepAsFailed(messages.filter(message => message.isBeingSent())),
  };
}

async function keepAsFailed(messages: MessageModel[]): Promise<void> {
  for (const message of messages) {
    await markAsFailed(message, new Error('The message was to be deleted before it was sent'));
  }
}
