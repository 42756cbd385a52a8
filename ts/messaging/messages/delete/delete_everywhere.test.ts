/** Deletes messages for everyone on a local test network. Each test lets a different step fail. */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { Fault } from '../../../../devnet/faults';
import { Data } from '../../../data/data';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import type { PubkeyType } from '../../../shared/pub_key';
import { getOpenGroupManager } from '../../communities/polling/community_manager';
import { fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl } from '../../communities/requests/capabilities';
import { OpenGroupData } from '../../communities/rooms';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { createGroup } from '../../groups/create_group';
import { startJobRunners } from '../../jobs/start_runners';
import { pollOnceForKey } from '../../receiving/polling/poll_key';
import { waitForReceiving } from '../../receiving/receiving_work';
import { MessageSender } from '../../sending/message_sender';
import { MessageQueueCl } from '../../sending/queue/message_queue';
import { PendingMessageCache, pendingMessages } from '../../sending/queue/pending_message_cache';
import { retrySend } from '../../sending/resend';
import { sendMessage } from '../../sending/send_message';
import { connectMessenger } from '../../testing/connect_messenger';
import type { MessageModel } from '../message';
import { StoredMessages } from '../stored_messages';
import { deleteMessagesEverywhere } from './delete_everywhere';

const PATIENCE = { timeout: 15_000 };

let page: Awaited<ReturnType<typeof connectMessenger>>;
let friend: ConversationModel;
let group: ConversationModel;
let community: ConversationModel;

beforeAll(async () => {
  page = await connectMessenger();
  await startJobRunners();
  const friendId = (await page.makeId(2)) as PubkeyType;
  friend = await ConvoHub.use().getOrCreateAndWait(friendId, 'private');
  group = ConvoHub.use().getOrThrow(
    await createGroup({
      groupName: 'Choir',
      members: [friendId, page.accountId],
      us: page.accountId,
      inviteAsAdmin: false,
    }),
  );
  community = await join('lounge');
});
afterEach(() => page.network.faults.clear());
afterAll(() => page.end());

async function join(roomId: string): Promise<ConversationModel> {
  const { url: serverUrl, key: serverPublicKey } = page.network.communities;
  const conversationId = `${serverUrl}/${roomId}`;
  await OpenGroupData.saveV2OpenGroupRoom({ serverUrl, roomId, conversationId, serverPublicKey });
  await fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl(serverUrl);
  return ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
}

async function write(convo: ConversationModel, body: string): Promise<MessageModel> {
  await sendMessage(convo, { body });
  const { messages } = await StoredMessages.getMessagesByConversation(convo.id);
  return messages.find(message => message.get('body') === body)!;
}

async function send(convo: ConversationModel, body: string): Promise<MessageModel> {
  const { id } = await write(convo, body);
  const read = async () => (await StoredMessages.getMessageById(id))!;
  const getStatus = async () => (await read()).getPropsForMessage().status;
  await expect.poll(getStatus, PATIENCE).toBe('sent');
  return read();
}

/** Returns the hashes of the messages in the group's swarm. */
function listStoredInGroup(): string[] {
  const [node] = page.network.swarmOf(group.id);
  return [...node.context.messages.listAfter(group.id, 11, '')].map(({ hash }) => hash);
}

const readText = async ({ id }: MessageModel) =>
  (await StoredMessages.getMessageById(id))?.get('body');

test('keeps messages if deleting them for everyone fails', { timeout: 60_000 }, async () => {
  const cases: Array<[ConversationModel, Fault]> = [
    [friend, { on: 'delete', status: 500 }],
    [group, { on: 'delete', status: 500 }],
    [group, { on: 'store', status: 500 }],
    [community, { when: () => true, status: 403, on: 'POST /batch' }],
  ];
  for (const [convo, fault] of cases) {
    const messages = [await send(convo, 'one'), await send(convo, 'two')];
    const repair = page.network.faults.add(fault);
    expect(await deleteMessagesEverywhere(convo, messages), `${convo.id} ${fault.on}`).toBe(false);
    expect(await Promise.all(messages.map(readText))).toEqual(['one', 'two']);
    repair();
    expect(await deleteMessagesEverywhere(convo, messages)).toBe(true);
    expect((await Promise.all(messages.map(readText))).join('')).toBe('');
  }
  const requests = (await page.readSwarm(2)).flatMap(({ unsendRequest }) => unsendRequest ?? []);
  expect(requests).toMatchObject([{ author: page.accountId }, { author: page.accountId }]);
});

test('gives up soon if no node answers a request to delete messages', async () => {
  for (const convo of [friend, group]) {
    const message = await send(convo, 'still here');
    const repair = page.network.faults.add({ on: 'delete', hang: true });
    expect(await deleteMessagesEverywhere(convo, [message])).toBe(false);
    repair();
    expect(await readText(message)).toBe('still here');
  }
});

test('keeps messages if the requests to delete them elsewhere could not be stored in the sending queue', async () => {
  const message = await send(friend, 'kept');
  const { put } = Storage;
  const write = vi.spyOn(Storage, 'put').mockImplementation(async (key, value) => {
    if (key === SettingsKey.pendingMessages) throw new Error('the disk is full');
    await put(key, value);
  });
  expect(await deleteMessagesEverywhere(friend, [message])).toBe(false);
  write.mockRestore();
  expect(await readText(message)).toBe('kept');
});

test('if deleting a queued message fails, the user can still send it with "Resend"', async () => {
  const storeFirst = page.network.faults.hold({ on: 'store', times: 1 });
  const messages = [await write(friend, 'first out'), await write(friend, 'held back')];
  page.network.faults.add({ on: 'delete', status: 500 });
  const deletion = deleteMessagesEverywhere(friend, messages);
  storeFirst();
  expect(await deletion).toBe(false);
  page.network.faults.clear();
  const held = (await StoredMessages.getMessageById(messages[1].id))!;
  expect(held.hasErrors()).toBe(true);
  await retrySend(held);
  const getStatus = async () =>
    (await StoredMessages.getMessageById(held.id))?.getPropsForMessage().status;
  await expect.poll(getStatus, PATIENCE).toBe('sent');
});

test('never sends a message that was deleted while it was waiting', async () => {
  const { length: before } = listStoredInGroup();
  const storeFirst = page.network.faults.hold({ on: 'store', times: 1 });
  const messages = [await write(group, 'on its way'), await write(group, 'waiting')];
  await expect.poll(() => pendingMessages.getAllPending().length).toBe(2);
  const deletion = deleteMessagesEverywhere(group, messages);
  storeFirst();
  expect(await deletion).toBe(true);
  expect(await Promise.all(messages.map(readText))).toEqual(['', '']);
  // The second message never reached the group's swarm. Only the request to delete the first one is new
  // there.
  expect(listStoredInGroup()).toHaveLength(before + 1);
});

test('shows a group message as sent once polling returns it, even if no node has confirmed it', async () => {
  const fault = { on: 'store', change: () => ({}) };
  const repair = page.network.faults.add(fault);
  const { id } = await write(group, 'unanswered');
  const read = async () => (await StoredMessages.getMessageById(id))!;
  await expect.poll(async () => (await read()).hasErrors(), PATIENCE).toBe(true);
  repair();
  await pollOnceForKey([group.id, 'groupv2']);
  const getStatus = async () => (await read()).getPropsForMessage().status;
  await expect.poll(getStatus, PATIENCE).toBe('sent');
  const hash = (await read()).getMessageHash();
  expect(listStoredInGroup()).toContain(hash);
  expect(await deleteMessagesEverywhere(group, [await read()])).toBe(true);
  expect(listStoredInGroup()).not.toContain(hash);
});

test('after a restart, deletes a message that other devices were already asked to delete', async () => {
  const noteToSelf = await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  for (const convo of [friend, group, noteToSelf]) {
    const message = await send(convo, 'half deleted');
    const end = async () => {
      throw new Error('the application ended');
    };
    const writes = [
      vi.spyOn(Data, 'updateMessages').mockImplementation(end),
      vi.spyOn(Data, 'removeMessages').mockImplementation(end),
    ];
    // In a group, the members are asked to delete the message before the application ends. In other chats,
    // they are asked after the restart.
    const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
    if (convo !== group) sending.mockRejectedValue(new Error('the application ended'));
    expect(await deleteMessagesEverywhere(convo, [message])).toBe(false);
    for (const spy of [...writes, sending]) spy.mockRestore();
    expect(await readText(message)).toBe('half deleted');
    const stored = new PendingMessageCache();
    new MessageQueueCl(stored).processAllPending();
    await expect.poll(() => stored.getAllPending()).toEqual([]);
    await page.poll();
    await pollOnceForKey([group.id, 'groupv2']);
    await expect.poll(async () => (await readText(message)) || '').toBe('');
    for (const request of pendingMessages.getAllPending()) await pendingMessages.remove(request);
  }
});

test('deletes a message for everyone even if it shows as failed, because it may have arrived', async () => {
  const noteToSelf = await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  const { rooms } = page.network.communities;
  getOpenGroupManager().addRoomToPolledRooms([OpenGroupData.getV2OpenGroupRoom(community.id)!]);
  for (const convo of [group, noteToSelf, community]) {
    const { length } = listStoredInGroup();
    const repair =
      convo === community
        ? page.network.faults.add({ on: 'POST /room/lounge/message', loseAnswer: true })
        : page.network.faults.add({ on: 'store', change: () => ({}) });
    const { id } = await write(convo, 'unknown');
    const read = async () => (await StoredMessages.getMessageById(id))!;
    await expect.poll(async () => (await read()).hasErrors(), PATIENCE).toBe(true);
    repair();
    if (convo !== noteToSelf) {
      // The message is kept while we can't find out whether it has arrived.
      const on = convo === group ? 'retrieve' : 'POST /batch';
      const breakPolls = page.network.faults.add({ on, status: 500 });
      expect(await deleteMessagesEverywhere(convo, [await read()])).toBe(false);
      breakPolls();
    }
    expect(await deleteMessagesEverywhere(convo, [await read()])).toBe(true);
    // If the message was in the group, its swarm now stores only the request to delete it.
    expect(listStoredInGroup()).toHaveLength(length + (convo === group ? 1 : 0));
    await expect.poll(() => pendingMessages.getAllPending()).toEqual([]);
    await page.poll();
    const { messages } = await StoredMessages.getMessagesByConversation(convo.id);
    expect(messages.map(message => message.get('body'))).not.toContain('unknown');
  }
  expect(rooms.recentPosts('lounge')).toEqual([]);
  getOpenGroupManager().stopPolling();
});

test('deletes both copies of a post that was sent twice because the first answer got lost', async () => {
  const { network } = page;
  network.faults.add({ on: 'POST /room/lounge/message', loseAnswer: true, times: 1 });
  const post = await send(community, 'twice');
  const listPosts = () => network.communities.rooms.recentPosts('lounge');
  expect(listPosts()).toHaveLength(2);
  expect(await deleteMessagesEverywhere(community, [post])).toBe(true);
  // The first attempt to delete the other copy fails.
  const [{ id }] = listPosts();
  network.faults.add({ on: `DELETE /room/lounge/message/${id}`, status: 500, times: 1 });
  const manager = getOpenGroupManager();
  manager.addRoomToPolledRooms([OpenGroupData.getV2OpenGroupRoom(community.id)!]);
  const poll = () => manager.pollers.get(network.communities.url)?.compactPoll();
  await expect.poll(async () => ((await poll()) ? listPosts() : undefined)).toEqual([]);
  getOpenGroupManager().stopPolling();
});

test('deletes both copies of a post that was sent twice, even if a poll returns the older copy during the deletion', async () => {
  const { network } = page;
  const manager = getOpenGroupManager();
  manager.addRoomToPolledRooms([OpenGroupData.getV2OpenGroupRoom(community.id)!]);
  const poll = () => manager.pollers.get(network.communities.url)!.compactPoll();
  await poll();
  network.faults.add({ on: 'POST /room/lounge/message', loseAnswer: true, times: 1 });
  const post = await send(community, 'twice again');
  let isHeld = false;
  const when = () => {
    isHeld = true;
    return true;
  };
  const release = network.faults.hold({ on: 'POST /batch', times: 1, when });
  const deletion = deleteMessagesEverywhere(community, [post]);
  await expect.poll(() => isHeld).toBe(true);
  expect(await poll()).toBe(true);
  await waitForReceiving();
  release();
  expect(await deletion).toBe(true);
  await expect.poll(() => network.communities.rooms.recentPosts('lounge')).toEqual([]);
  manager.stopPolling();
});

test('deletes a post while another one is still being sent', async () => {
  const post = await send(community, 'typo');
  let isHeld = false;
  const when = () => {
    isHeld = true;
    return true;
  };
  const release = page.network.faults.hold({ on: 'POST /room/lounge/message', when });
  const next = await write(community, 'better');
  await expect.poll(() => isHeld).toBe(true);
  expect(await deleteMessagesEverywhere(community, [post])).toBe(true);
  expect((await StoredMessages.getMessageById(next.id))?.isBeingSent()).toBe(true);
  release();
});

test('deleting a message for everyone keeps other messages that were written in the same millisecond', async () => {
  const noteToSelf = await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  const [US, FRIEND] = [1, 2];
  for (const convo of [friend, noteToSelf]) {
    const message = await send(convo, 'written here');
    const sentAt = message.getSentAt();
    const fromPhone = { body: 'written on our phone', syncTarget: convo.id };
    await page.send(US, [{ dataMessage: fromPhone, sentAt }]);
    if (convo === friend) await page.send(FRIEND, [{ dataMessage: { body: 'theirs' }, sentAt }]);
    await page.poll();
    expect(await deleteMessagesEverywhere(convo, [message])).toBe(true);
    await expect.poll(() => pendingMessages.getAllPending()).toEqual([]);
    await page.poll();
    const left = (await StoredMessages.getMessagesBySentAt(sentAt!)).flatMap(
      other => other.get('body') || [],
    );
    expect(left.sort()).toEqual(
      convo === friend ? ['theirs', 'written on our phone'] : ['written on our phone'],
    );
  }
});
