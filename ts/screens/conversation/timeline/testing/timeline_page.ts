/** Fills conversations for tests and measurements, in the application's own window. */
import '../../../../../tests/inbox_page';
import { Data } from '../../../../data/data';
import { removeMessage } from '../../../../messaging/conversations/remove_message';
import type { MessageAttributes } from '../../../../shared/message_records';
import { endWatch, startWatch } from './watch_place';

const MINUTE = 60_000;
const AT_ONCE = 5_000;

const timeline = {
  /** Each a minute after the one before, the last one now; every third is ours. Gives their ids. */
  async fill(
    conversationId: string,
    count: number,
    change: Partial<MessageAttributes> = {},
  ): Promise<string[]> {
    const end = Date.now() - 2 * MINUTE;
    const messages = Array.from({ length: count }, (_, index): MessageAttributes => {
      const isOurs = index % 3 === 2;
      const sentAt = end - (count - 1 - index) * MINUTE;
      return {
        id: crypto.randomUUID(),
        conversationId,
        type: isOurs ? 'outgoing' : 'incoming',
        source: isOurs ? window.inbox.ourId() : conversationId,
        sent_at: sentAt,
        received_at: sentAt,
        body: `Message ${index + 1}`,
        unread: 0,
        ...(isOurs && { sent: true, sent_to: [conversationId] }),
        ...change,
      };
    });
    for (let start = 0; start < count; start += AT_ONCE) {
      await Data.saveMessages(structuredClone(messages.slice(start, start + AT_ONCE)));
    }
    return messages.map(({ id }) => id);
  },
  /** The other side writes. */
  async receive(conversationId: string, body: string): Promise<void> {
    const [id] = await timeline.fill(conversationId, 1, { body, unread: 1, sent_at: Date.now() });
    (await Data.getMessageById(id))!.dispatchMessageUpdate();
  },
  async change(messageId: string, change: Partial<MessageAttributes>): Promise<void> {
    const message = await Data.getMessageById(messageId);
    message?.set(change);
    await message?.commit();
  },
  async remove(messageId: string): Promise<void> {
    const message = await Data.getMessageById(messageId);
    if (message) await removeMessage(message.getConversation()!, messageId);
  },
  startWatch,
  endWatch,
};

declare global {
  interface Window {
    timeline: typeof timeline;
  }
}

window.timeline = timeline;
