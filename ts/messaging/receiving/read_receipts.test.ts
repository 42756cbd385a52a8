import { afterAll, beforeAll, expect, test } from 'vitest';
import { Data } from '../../data/data';
import { ConvoHub } from '../conversations/registry';
import { MessageModel } from '../messages/message';
import { type StartedConversations, startConversations } from '../testing/start_conversations';
import { ReadReceipts } from './read_receipts';

let page: StartedConversations;

beforeAll(async () => {
  page = await startConversations();
});
afterAll(() => page.end());

test('a reader marks what we have written to him, and nothing else of the same moment', async () => {
  const timestamp = Date.now();
  const [ben, eve] = [await page.makeId(2), await page.makeId(3)];
  const save = async (conversationId: string, type: 'incoming' | 'outgoing') => {
    await ConvoHub.use().getOrCreateAndWait(conversationId, 'private');
    const message = new MessageModel({ conversationId, type, sent_at: timestamp });
    await message.commit();
    return message.id;
  };
  const ids = [
    await save(eve, 'outgoing'),
    await save(ben, 'incoming'),
    await save(ben, 'outgoing'),
  ];
  for (let times = 0; times < 2; times++) {
    await ReadReceipts.onReadReceipt({ source: ben, timestamp, readAt: timestamp });
  }
  const readers = ids.map(async id => (await Data.getMessageById(id))?.get('read_by'));
  expect(await Promise.all(readers)).toEqual([undefined, undefined, [ben]]);
});
