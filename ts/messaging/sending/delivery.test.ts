import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { Data } from '../../data/data';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import {
  type ConnectedConversations,
  connectConversations,
} from '../testing/connect_conversations';
import { sendMessage } from './send_from_conversation';

let page: ConnectedConversations;
let ben: ConversationModel;

beforeAll(async () => {
  page = await connectConversations();
  ben = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
});
afterEach(() => page.network.faults.clear());
afterAll(() => page.end());

const findNewest = async (id: string) =>
  (await Data.getLastMessagesByConversation({ conversationId: id, limit: 1 }))[0];

test('a text lies in the swarm of its receiver, shows as sent, and our other devices get it', async () => {
  await sendMessage(ben, { body: 'hello' });
  const isCopied = async () => Boolean((await findNewest(ben.id)).get('sentSync'));
  await expect.poll(isCopied, { timeout: 10_000 }).toBe(true);
  const bodies = (await page.readSwarm(2)).map(({ dataMessage }) => dataMessage?.body);
  expect(bodies).toContain('hello');
  const message = await findNewest(ben.id);
  expect(message.getPropsForMessage().status).toBe('sent');
  expect(message.attributes).toMatchObject({ sent_to: [ben.id], messageHash: expect.any(String) });
  expect(await page.readSwarm(1)).toMatchObject([
    { dataMessage: { body: 'hello', syncTarget: ben.id } },
  ]);
});
