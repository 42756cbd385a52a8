import chunk from 'lodash/chunk.js';
import { log } from '../../util/logger';
import { updateLastMessage } from '../conversations/last_message';
import { ConvoHub } from '../conversations/registry';
import { commitStoredMessages } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { noteEarlyReceipts } from './early_changes';

/** The main process can do nothing else while it looks up or saves this many messages. */
const AT_ONCE = 500;

interface ReadReceipt {
  /** The id of the reader. */
  source: string;
  /** When the messages were sent. */
  timestamps: number[];
}

export const ReadReceipts = {
  /**
   * Marks our messages as read. Ignores those that were not sent to the reader in a direct chat, and receipts
   * of people whom we have not accepted: anybody could make us look up thousands of messages. Never throws.
   */
  async onReadReceipt({ source, timestamps }: ReadReceipt): Promise<void> {
    try {
      const convo = ConvoHub.use().get(source);
      if (!convo?.isPrivate() || !convo.isApproved()) {
        log.info('Ignoring a read receipt of a stranger', source);
        return;
      }
      for (const some of chunk([...new Set(timestamps)], AT_ONCE)) {
        const wanted = some.map(sentAt => ({ convoId: source, sentAt }));
        const found = (await StoredMessages.getMessagesByConvoIdAndSentAt(wanted)) ?? [];
        const read = found.filter(
          message => message.isOutgoing() && !message.get('read_by')?.length,
        );
        for (const message of read) message.set({ read_by: [source], sent: true });
        if (read.length > 0) await commitStoredMessages(read);
        const known = new Set(found.map(message => message.getSentAt()));
        noteEarlyReceipts(
          source,
          some.filter(sentAt => !known.has(sentAt)),
        );
      }
      updateLastMessage(convo);
    } catch (error) {
      log.error('ReadReceipts.onReceipt error:', error);
    }
  },
};
