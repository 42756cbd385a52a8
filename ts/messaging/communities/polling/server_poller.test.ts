import { expect, test, vi } from 'vitest';
import { Data } from '../../../data/data';
import { publishIsOnline } from '../../../network/onions/network_status';
import { share } from '../../../util/testing/share';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { removeMessage } from '../../conversations/remove_message';
import { StoredMessages } from '../../messages/stored_messages';
import { waitForReceiving } from '../../receiving/receiving_work';
import { sendMessage } from '../../sending/send_message';
import { connectMessenger } from '../../testing/connect_messenger';
import { OpenGroupData } from '../rooms';
import { signPost } from '../testing/sign_post';
import { OpenGroupServerPoller } from './server_poller';

const page = share(connectMessenger, 'end');

test('fetches all posts after a long absence without waiting for the next polls', async () => {
  const { url: serverUrl, key: serverPublicKey, rooms } = page.network.communities;
  const conversationId = `${serverUrl}/lounge`;
  const server = { serverUrl, serverPublicKey, capabilities: ['blind'] };
  const room = { ...server, roomId: 'lounge', conversationId };
  await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  const post = (id: number) => {
    const dataMessage = { body: `${id}` };
    const signed = signPost({ id, dataMessage, sigTimestamp: Date.now() - 1000 + id });
    rooms.addPost('lounge', { ...signed, sender: signed.vessa_id, sign: signed.signature });
  };
  post(1);
  await OpenGroupData.saveV2OpenGroupRoom({ ...room, maxMessageFetchedSeqNo: 1 });
  for (let id = 2; id <= 600; id++) post(id);
  publishIsOnline(true);
  const timer = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never);
  const poller = new OpenGroupServerPoller([room]);
  timer.mockRestore();
  const countPosts = () => Data.getMessageCountByType(conversationId, 'incoming');
  await expect.poll(countPosts, { timeout: 20_000 }).toBe(599);
  poller.stop();
});

test('does not bring back our posts and direct messages that were removed before the poll', async () => {
  const { url: serverUrl, key: serverPublicKey } = page.network.communities;
  const conversationId = `${serverUrl}/kitchen`;
  const server = { serverUrl, serverPublicKey, capabilities: ['blind'] };
  const room = { ...server, roomId: 'kitchen', conversationId };
  await OpenGroupData.saveV2OpenGroupRoom(room);
  publishIsOnline(true);
  const kitchen = await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  const { vessa_id: memberId } = signPost({ id: 1, dataMessage: {} });
  const member = await ConvoHub.use().getOrCreateAndWait(memberId, 'private');
  await member.setOriginConversationID(conversationId, true);
  const read = async ({ id }: ConversationModel) =>
    (await StoredMessages.getMessagesByConversation(id)).messages;
  const chats = [kitchen, member];
  for (const convo of chats) {
    for (const body of ['removed', 'kept']) await sendMessage(convo, { body });
    const countSent = async () => (await read(convo)).filter(post => post.get('serverId')).length;
    await expect.poll(countSent).toBe(2);
    const removed = (await read(convo)).find(post => post.get('body') === 'removed');
    await removeMessage(convo, removed?.id ?? '');
  }
  const timer = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never);
  const poller = new OpenGroupServerPoller([room]);
  timer.mockRestore();
  expect(await poller.compactPoll()).toBe(true);
  await waitForReceiving();
  poller.stop();
  const texts = (await Promise.all(chats.map(read))).map(posts =>
    posts.map(post => post.get('body')),
  );
  expect(texts).toEqual([['kept'], ['kept']]);
});

test('removes our first post in an empty room if another device deletes it before the next poll', async () => {
  const { url: serverUrl, key: serverPublicKey, rooms } = page.network.communities;
  rooms.add('attic', 'attic', '');
  const conversationId = `${serverUrl}/attic`;
  const server = { serverUrl, serverPublicKey, capabilities: ['blind'] };
  const room = { ...server, roomId: 'attic', conversationId };
  await OpenGroupData.saveV2OpenGroupRoom(room);
  const attic = await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  publishIsOnline(true);
  const timer = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never);
  const poller = new OpenGroupServerPoller([room]);
  timer.mockRestore();
  await poller.compactPoll();
  await sendMessage(attic, { body: 'first' });
  const read = async () => (await StoredMessages.getMessagesByConversation(attic.id)).messages;
  await expect.poll(async () => (await read())[0]?.get('serverId')).toBeGreaterThan(0);
  rooms.deletePost('attic', (await read())[0].get('serverId')!);
  await poller.compactPoll();
  await waitForReceiving();
  poller.stop();
  expect(await read()).toEqual([]);
});

test('fetches a room that was joined during a poll as soon as that poll has ended', async () => {
  const { communities, faults, requests } = page.network;
  const { url: serverUrl, key: serverPublicKey, rooms } = communities;
  const server = { serverUrl, serverPublicKey, capabilities: ['blind'] };
  const [garden, porch] = ['garden', 'porch'].map(roomId => {
    rooms.add(roomId, roomId, '');
    return { ...server, roomId, conversationId: `${serverUrl}/${roomId}` };
  });
  for (const room of [garden, porch]) {
    await OpenGroupData.saveV2OpenGroupRoom(room);
    await ConvoHub.use().getOrCreateAndWait(room.conversationId, 'group');
  }
  const post = signPost({ id: 1, dataMessage: { body: 'Welcome' } });
  rooms.addPost('porch', { ...post, sender: post.vessa_id, sign: post.signature });
  publishIsOnline(true);
  faults.add({ on: 'POST /batch', delayMs: 300, times: 1 });
  const timer = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never);
  const poller = new OpenGroupServerPoller([garden]);
  timer.mockRestore();
  await expect.poll(() => requests.at(-1)?.what).toBe('POST /batch');
  poller.addRoomToPoll(porch);
  const countPosts = () => Data.getMessageCountByType(porch.conversationId, 'incoming');
  await expect.poll(countPosts).toBe(1);
  poller.stop();
});
