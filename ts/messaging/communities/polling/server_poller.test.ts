/*
 * Runs the poller of a community server against the simulated network of a connected messenger,
 * from the batch request to the messages in the database. The tests add posts on the server side
 * or send them from here, let the poller fetch them, and then read what is stored. They share the
 * messenger, but use different rooms, so the cursor of one test doesn't affect another.
 * `setInterval` is replaced while a poller is created, which leaves out its regular polls; what
 * arrives must come from polls that the poller starts on its own or that a test calls. A room has
 * to be saved, and the messenger online, before the poller is created.
 */
import { expect, test, vi } from 'vitest';
import { Data } from '../../../data/data';
import { publishIsOnline } from '../../../network/onions/network_status';
import { share } from '../../../util/testing/share';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { removeMessage } from '../../conversations/remove_message';
import { StoredMessages } from '../../messages/stored_messages';
import { waitForReceiving } from '../../receiving/receiving_work';
import { queueSendingJob, sendMessage } from '../../sending/send_message';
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
  // Post 1 counts as already received, although it is not stored. The poll therefore has to bring
  // posts 2 to 600, which makes the 599 that are expected below.
  await OpenGroupData.saveV2OpenGroupRoom({ ...room, maxMessageFetchedSeqNo: 1 });
  for (let id = 2; id <= 600; id++) post(id);
  publishIsOnline(true);
  // The mock covers only the constructor and is removed right after it. Without regular polls, a
  // poller that stopped after one incomplete response would never reach 599 posts, and the test
  // would time out.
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
  // Signing a post is a short way to get a valid blinded id for a member. The origin conversation
  // set below ties this member to the room's server, so that direct messages can go through it.
  const { vessa_id: memberId } = signPost({ id: 1, dataMessage: {} });
  const member = await ConvoHub.use().getOrCreateAndWait(memberId, 'private');
  await member.setOriginConversationID(conversationId);
  const read = async ({ id }: ConversationModel) =>
    (await StoredMessages.getMessagesByConversation(id)).messages;
  const chats = [kitchen, member];
  for (const convo of chats) {
    for (const body of ['removed', 'kept']) await sendMessage(convo, { body });
    const countSent = async () => (await read(convo)).filter(post => post.get('serverId')).length;
    // Wait until the server has numbered both messages. The poll can return a removed message only
    // if it had reached the server before.
    await expect.poll(countSent).toBe(2);
    const removed = (await read(convo)).find(post => post.get('body') === 'removed');
    await removeMessage(convo, removed?.id ?? '');
  }
  const timer = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never);
  const poller = new OpenGroupServerPoller([room]);
  timer.mockRestore();
  // The room was saved without a cursor, so this poll asks from the beginning and gets the removed
  // messages too. Storing goes on after the poll has ended, hence the wait.
  expect(await poller.compactPoll()).toBe(true);
  await waitForReceiving();
  poller.stop();
  const texts = (await Promise.all(chats.map(read))).map(posts =>
    posts.map(post => post.get('body')),
  );
  expect(texts).toEqual([['kept'], ['kept']]);
});

/** Joins a new, empty room, which is polled only by calling `poll`. */
async function joinNewRoom(roomId: string) {
  const { url: serverUrl, key: serverPublicKey, rooms } = page.network.communities;
  rooms.add(roomId, roomId, '');
  const conversationId = `${serverUrl}/${roomId}`;
  const server = { serverUrl, serverPublicKey, capabilities: ['blind'] };
  const room = { ...server, roomId, conversationId };
  await OpenGroupData.saveV2OpenGroupRoom(room);
  const convo = await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  publishIsOnline(true);
  const timer = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never);
  const poller = new OpenGroupServerPoller([room]);
  timer.mockRestore();
  return {
    convo,
    // Also waits until the results are stored, so that a test can call `read` directly afterwards.
    async poll(): Promise<void> {
      await poller.compactPoll();
      await waitForReceiving();
    },
    read: async () => (await StoredMessages.getMessagesByConversation(conversationId)).messages,
    leave: () => poller.stop(),
  };
}

test('removes our first post in an empty room if another device deletes it before the next poll', async () => {
  const attic = await joinNewRoom('attic');
  // This poll has to come before the post. Its empty answer sets the cursor from undefined to 0,
  // and from then on the room is asked for changes, which include deletions. Without it, the next
  // poll would be a first fetch and would not report that the post is gone.
  await attic.poll();
  await sendMessage(attic.convo, { body: 'first' });
  // The server's number is needed to delete the post there, and it is known only after sending has
  // succeeded.
  await expect.poll(async () => (await attic.read())[0]?.get('serverId')).toBeGreaterThan(0);
  const [first] = await attic.read();
  page.network.communities.rooms.deletePost('attic', first.get('serverId')!);
  await attic.poll();
  attic.leave();
  expect(await attic.read()).toEqual([]);
});

test('stores the posts of others while the server does not answer ours, and shows ours as sent once a poll returns it', async () => {
  const { communities, faults, requests } = page.network;
  const cellar = await joinNewRoom('cellar');
  await cellar.poll();
  const on = 'POST /room/cellar/message';
  const countAttempts = () => requests.filter(({ what }) => what === on).length;
  // The server stores the post at the first attempt, but only answers the second one.
  faults.add({ on, loseAnswer: true, times: 1 });
  // The condition lets the first attempt pass, whose answer gets lost, and holds back the answer
  // to the second. Until `answer` is called, the sending job stays open while the server already
  // has the post.
  const answer = faults.hold({ on, when: () => countAttempts() > 1 });
  await sendMessage(cellar.convo, { body: 'ours' });
  await expect.poll(countAttempts).toBe(2);
  const theirs = signPost({ id: 2, dataMessage: { body: 'theirs' } });
  communities.rooms.addPost('cellar', {
    ...theirs,
    sender: theirs.vessa_id,
    sign: theirs.signature,
  });
  await cellar.poll();
  // Pairs each body with its status. Posts of others have none, which gives `theirs undefined`.
  const look = async () =>
    (await cellar.read())
      .map(post => `${post.get('body')} ${post.getPropsForMessage().status}`)
      .sort();
  expect(await look()).toEqual(['ours sent', 'theirs undefined']);
  // From here on, the server refuses this request. The poll has already shown that it has our
  // post, so a late failure must not change `sent` any more.
  faults.add({ on, status: 403 });
  answer();
  // An empty job in the same queue ends after the pending one, so awaiting it waits for the
  // outcome of sending.
  await queueSendingJob(cellar.convo, async () => {});
  cellar.leave();
  expect(await look()).toEqual(['ours sent', 'theirs undefined']);
});

test('fetches a room that was joined during a poll as soon as that poll has ended', async () => {
  const { communities, faults } = page.network;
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
  let isPolling = false;
  // Besides holding the answer, the condition reports that the request has reached the server.
  // Only then is it certain that `porch` is added during a poll and is not part of it.
  const when = () => {
    isPolling = true;
    return true;
  };
  const answer = faults.hold({ on: 'POST /batch', when });
  const timer = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never);
  const poller = new OpenGroupServerPoller([garden]);
  timer.mockRestore();
  await expect.poll(() => isPolling).toBe(true);
  // The running request covers only `garden`. As there are no regular polls, the post in `porch`
  // can arrive only if the poller starts another poll itself once the held answer is released.
  poller.addRoomToPoll(porch);
  answer();
  const countPosts = () => Data.getMessageCountByType(porch.conversationId, 'incoming');
  await expect.poll(countPosts).toBe(1);
  poller.stop();
});
