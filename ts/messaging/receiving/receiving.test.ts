import { afterAll, beforeAll, expect, test } from 'vitest';
import { Data } from '../../data/data';
import { listen } from '../../shared/news';
import { ConvoHub } from '../conversations/registry';
import { connectMessenger } from '../testing/connect_messenger';

let page: Awaited<ReturnType<typeof connectMessenger>>;
let alice: string;

beforeAll(async () => {
  page = await connectMessenger();
  alice = await page.makeId(2);
});
afterAll(() => page?.stop());

async function readTexts(conversationId: string) {
  const { messages } = await Data.getMessagesByConversation(conversationId);
  return messages.map(message => message.get('body')).reverse();
}

test('a text that somebody has left in our swarm is stored once and told', async () => {
  const told: unknown[] = [];
  const end = listen('messagesChanged', news => told.push(...news));
  const sentAt = await page.write(2, { body: 'Hello', profile: { displayName: 'Alice' } });
  await page.poll();
  await page.poll();
  end();

  expect(await readTexts(alice)).toEqual(['Hello']);
  expect(told).toMatchObject([
    { propsForMessage: { convoId: alice, sender: alice, text: 'Hello', timestamp: sentAt } },
  ]);
  expect(ConvoHub.use().get(alice)?.getRealVessaUsername()).toBe('Alice');
  expect(ConvoHub.use().get(alice)?.isIncomingRequest()).toBe(true);
});
