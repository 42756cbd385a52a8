import { ConvoHub } from '../../messaging/conversations/registry';
import type { MessageModel } from '../../messaging/messages/message';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import type { MessageModelProps } from '../../shared/message_records';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';

/**
 * A range of a conversation's messages, and the ids of the first unread, the oldest and the newest message of
 * the whole conversation.
 */
export interface MessageWindow {
  messagesProps: MessageModelProps[];
  quotedMessagesProps: MessageModelProps[];
  firstUnreadMessageId: string | null;
  oldestMessageId: string | null;
  mostRecentMessageId: string | null;
}

/** Loads messages around `messageId`, else around the first unread message, else the newest ones. */
export async function getMessages(
  conversationKey: string,
  messageId: string | null = null,
): Promise<MessageWindow> {
  const start = performance.now();
  if (!ConvoHub.use().get(conversationKey)) {
    log.error('Failed to get convo on reducer.');
    return {
      messagesProps: [],
      quotedMessagesProps: [],
      firstUnreadMessageId: null,
      oldestMessageId: null,
      mostRecentMessageId: null,
    };
  }
  const { messages, quotedMessages, ...ends } = await StoredMessages.getMessagesByConversation(
    conversationKey,
    { messageId, returnQuotes: true },
  );
  const messagesProps = messages.map(getProps);
  const quotedMessagesProps = quotedMessages
    .map(getProps)
    .filter(({ propsForMessage }) => propsForMessage.timestamp && propsForMessage.sender);
  log.info(
    `loaded ${messagesProps.length} messages and ${quotedMessagesProps.length} quoted ones of ` +
      `${ed25519Str(conversationKey)} in ${Math.round(performance.now() - start)}ms`,
  );
  return { messagesProps, quotedMessagesProps, ...ends };
}

function getProps(message: MessageModel): MessageModelProps {
  return message.getMessageModelProps();
}
