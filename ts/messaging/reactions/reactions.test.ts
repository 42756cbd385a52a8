import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { getRecentReactions } from '../../data/storage';
import { share } from '../../util/testing/share';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { startConversations } from '../testing/start_conversations';
import { Reactions } from './reactions';
import { sendMessageReaction } from './send_reaction';

const [REACT, REMOVE] = [0, 1];
/** The database stores booleans as numbers. */
const [NO, YES] = [0, 1];
const COMMUNITY = 'https://community.example/room';

const page = share(startConversations, 'end');
let ben: ConversationModel;
let sentAt = Date.now();

beforeAll(async () => {
  ben = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
  await ben.setIsApproved(true);
});
afterEach(() => vi.restoreAllMocks());

async function save(conversationId = ben.id, fields = {}): Promise<MessageModel> {
  sentAt += 1;
  const record = { conversationId, source: ben.id, type: 'incoming', sent_at: sentAt } as const;
  const message = new MessageModel({ ...record, ...fields });
  await message.commit();
  return message;
}

const load = async ({ id }: MessageModel) => (await StoredMessages.getMessageById(id))?.attributes;

const react = (message: MessageModel, sender: string, emoji: string, action = REACT, more = {}) =>
  Reactions.handleMessageReaction({
    reaction: { id: message.getSentAt() ?? 0, author: ben.id, emoji, action, ...more },
    sender,
    conversationId: message.getConversationId(),
  });

test('counts each emoji once per person, and lets people remove only their own reactions', async () => {
  const message = await save();
  await react(message, page.accountId, '👍');
  await react(message, ben.id, '👍');
  expect(await react(message, ben.id, '👍')).toBeUndefined();
  await react(message, ben.id, '🎉');
  for (const text of ['__proto__', 'so nice']) {
    expect(await react(message, ben.id, text)).toBeUndefined();
  }
  const both = { count: 2, index: 0, senders: [page.accountId, ben.id], you: YES };
  const other = { count: 1, index: 1, senders: [ben.id], you: NO };
  const { reacts = {}, reactsIndex } = (await load(message)) ?? {};
  expect(Object.entries(reacts)).toEqual([
    ['👍', both],
    ['🎉', other],
  ]);
  expect(reactsIndex).toBe(2);

  for (const emoji of ['👍', '🎉']) await react(message, ben.id, emoji, REMOVE);
  await react(message, page.accountId, '👍', REMOVE);
  expect((await load(message))?.reacts).toBeUndefined();
});

test('keeps both reactions if two people react at the same time', async () => {
  const message = await save();
  await Promise.all([react(message, page.accountId, '👍'), react(message, ben.id, '🎉')]);
  expect(Object.keys((await load(message))?.reacts ?? {})).toEqual(['👍', '🎉']);
});

test('adds a reaction only to the message that it names, in the same conversation', async () => {
  const message = await save();
  const elsewhere = await save(await page.makeId(3), { sent_at: message.getSentAt() });
  await react(elsewhere, ben.id, '🎉');
  expect((await load(elsewhere))?.reacts).toBeDefined();
  await react(message, ben.id, '👍');
  await react(message, ben.id, '😢', REACT, { author: page.accountId });
  expect(Object.keys((await load(message))?.reacts ?? {})).toEqual(['👍']);
  expect(Object.keys((await load(elsewhere))?.reacts ?? {})).toEqual(['🎉']);
});

test('stores the reactions that a community server reports, with us as the first sender', async () => {
  await ConvoHub.use().getOrCreateAndWait(COMMUNITY, 'group');
  const message = await save(COMMUNITY, { serverId: 7 });
  const reactors = ['a', 'b', 'c', 'd', 'e'].map(letter => `05${letter.repeat(64)}`);
  await Reactions.handleOpenGroupMessageReactions(COMMUNITY, 7, {
    [encodeURIComponent('👍')]: { index: 0, count: 9, you: true, reactors },
    '%': { index: 1, count: 1, you: false, reactors },
    '😢': { index: 2, count: 0, you: false, reactors: [] },
  });
  const senders = [page.accountId, ...reactors.slice(0, 4)];
  expect((await load(message))?.reacts).toEqual({
    '👍': { index: 0, count: 9, you: YES, senders },
  });
  await Reactions.handleClearReaction(COMMUNITY, 7, '👍');
  expect((await load(message))?.reacts).toBeUndefined();
});

test('refuses reactions in a chat with a blinded id, since community servers do not deliver them', async () => {
  const id = `15${'cd'.repeat(32)}`;
  await (await ConvoHub.use().getOrCreateAndWait(id, 'private')).setIsApproved(true);
  const message = await save(id, { source: page.accountId, type: 'outgoing' });
  expect(await sendMessageReaction(message.id, '🎉')).toBeUndefined();
});

test('adds and removes our reaction, and refuses more than twenty a minute', async () => {
  vi.spyOn(MessageQueue.use(), 'sendToPubKey').mockResolvedValue();
  vi.spyOn(MessageQueue.use(), 'sendSyncMessage').mockResolvedValue();
  const message = await save();
  const send = async () => {
    const reaction = await sendMessageReaction(message.id, '🎉');
    const isShown = async () => Boolean((await load(message))?.reacts);
    if (reaction) await expect.poll(isShown).toBe(reaction.action === REACT);
    return reaction?.action;
  };
  expect([await send(), await send()]).toEqual([REACT, REMOVE]);
  expect(getRecentReactions()).toHaveLength(6);
  expect(getRecentReactions()[0]).toBe('🎉');
  for (let count = 2; count < 20; count++) expect(Reactions.hitRateLimit()).toBe(false);
  expect(await send()).toBeUndefined();
  const now = performance.now();
  vi.spyOn(performance, 'now').mockReturnValue(now + 60_000);
  expect(await send()).toBe(REACT);
});
