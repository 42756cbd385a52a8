import { Data } from '../../../data/data';
import { updateLastMessage } from '../../conversations/last_message';
import { MessageQueue } from '../../sending/queue/message_queue';
import type { MessageModel } from '../message';

/**
 * What waits to be sent does not leave any more, and what is on its way arrives first: only then is it known
 * where it has to be deleted. Gives the messages as they are by then.
 */
export async function withdrawMessages(selected: MessageModel[]): Promise<{
  messages: MessageModel[];
  /** when they are not deleted after all: what did not leave can be sent again */
  keepAsFailed(): Promise<void>;
}> {
  const unsent = selected.filter(isUnsent);
  if (unsent.length === 0) return { messages: selected, keepAsFailed: async () => {} };
  await MessageQueue.use().withdraw(unsent.map(({ id }) => id));
  const messages = await Data.getMessagesById(selected.map(({ id }) => id));
  return { messages, keepAsFailed: () => keepAsFailed(messages.filter(isUnsent)) };
}

function isUnsent(message: MessageModel): boolean {
  return !message.isIncoming() && !message.get('sent') && !message.get('errors');
}

async function keepAsFailed(messages: MessageModel[]): Promise<void> {
  for (const message of messages) {
    await message.saveErrors(new Error('The message was to be deleted before it was sent'));
    const conversation = message.getConversation();
    if (conversation) updateLastMessage(conversation);
  }
}
