/*
 * Stores 500 incoming messages in one private conversation, then times two operations on the same
 * loaded messages: first changing and committing them in turn, then deleting them in a single
 * call. The baseline must come first, because the deletion needs no intact messages afterwards but
 * the baseline does. The test app is closed even if a step fails.
 */
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { deleteOrMarkAsDeletedMessages } from '../ts/messaging/messages/delete/delete_or_mark';
import { commitNewMessages, MessageModel } from '../ts/messaging/messages/message';
import { StoredMessages } from '../ts/messaging/messages/stored_messages';
import { startConversations } from '../ts/messaging/testing/start_conversations';
import { measureMs } from './measure';
import type { Row } from './row';

const MESSAGES = 500;

/** Measures deleting many selected messages, compared with saving them one by one. */
export async function benchDeletion(): Promise<Row[]> {
  const page = await startConversations();
  try {
    const id = await page.makeId(2);
    const conversation = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    const messages = Array.from({ length: MESSAGES }, (_, number) => makeMessage(id, number));
    await commitNewMessages(messages);
    // Read the messages back by their ids, so that both measurements work on stored messages and
    // not on the models made above.
    const selected = await StoredMessages.getMessagesById(messages.map(message => message.id));
    const besideMs = await measureMs(async () => {
      for (const message of selected) {
        // The added character gives each commit a real change to save.
        message.set({ body: `${message.get('body')}!` });
        await message.commit();
      }
    });
    const oursMs = await measureMs(() =>
      deleteOrMarkAsDeletedMessages({
        conversation,
        messages: selected,
        deletionType: 'markDeletedThisDevice',
        actionContextIsUI: true,
      }),
    );
    return [
      {
        what: `${MESSAGES} selected messages deleted on this device`,
        ours: `${oursMs.toFixed(0)} ms`,
        beside: `${besideMs.toFixed(0)} ms (saving them one by one)`,
        ratio: oursMs / besideMs,
        aim: 3,
      },
    ];
  } finally {
    await page.end();
  }
}

function makeMessage(conversationId: string, number: number): MessageModel {
  // The number gives each message a text, a time and a hash of its own.
  return new MessageModel({
    conversationId,
    source: conversationId,
    type: 'incoming',
    body: `message ${number} with some words that can be found`,
    sent_at: 1_700_000_000_000 + number,
    messageHash: `hash ${number}`,
  });
}
