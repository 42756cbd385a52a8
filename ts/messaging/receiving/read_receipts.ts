import { log } from '../../util/logger';
import { updateLastMessage } from '../conversations/last_message';
import { StoredMessages } from '../messages/stored_messages';

interface ReadReceipt {
  /** The id of the reader. */
  source: string;
  /** When the message was sent. */
  timestamp: number;
  readAt: number;
}

export const ReadReceipts = {
  /**
   * Marks one of our messages as read. Ignores the receipt if the message was not sent to the reader in a
   * direct chat. Never throws.
   */
  async onReadReceipt({ source, timestamp }: ReadReceipt): Promise<void> {
    try {
      const message = (await StoredMessages.getMessagesBySentAt(timestamp)).find(
        candidate => candidate.isOutgoing() && candidate.getConversationId() === source,
      );
      const convo = message?.getConversation();
      if (!message || !convo?.isPrivate()) {
        log.info('No message for read receipt', source, timestamp);
        return;
      }
      const [reader = source] = message.get('read_by') ?? [];
      message.set({ read_by: [reader], sent: true });
      await message.commit();
      updateLastMessage(convo);
    } catch (error) {
      log.error('ReadReceipts.onReceipt error:', error);
    }
  },
};
