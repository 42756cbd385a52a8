import type { MessageModel } from '../messages/message';

/**
 * Changes when our message was sent. If the message is the latest activity of its chat, the chat gets the
 * same time. Otherwise a message that was written with a wrong clock would leave its chat at the wrong place
 * in the list. The caller must save the message. The chat is saved with its new preview.
 */
export function changeSentAt(message: MessageModel, sentAt: number): void {
  const convo = message.getConversation();
  if (convo && convo.getActiveAt() === message.getSentAt()) convo.setActiveAt(sentAt);
  message.set({ sent_at: sentAt });
}
