/** Tests posting and moderating on the community servers of the local network. */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import { PubKey } from '../../../shared/pub_key';
import { fromHexToArray } from '../../../util/string';
import { share } from '../../../util/testing/share';
import { ConvoHub } from '../../conversations/registry';
import { StoredMessages } from '../../messages/stored_messages';
import { sendMessageReaction } from '../../reactions/send_reaction';
import '../../sending/resume_sending';
import { sendMessage } from '../../sending/send_message';
import { connectConversations } from '../../testing/connect_conversations';
import { loadKnownBlindedKeys } from '../blinded_ids';
import { OpenGroupData } from '../rooms';
import { TolvanBlinding } from './blinding';
import { fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl } from './capabilities';
import { clearInbox } from './clear_inbox';
import {
  deleteTolvanMessageByServerIds,
  tolvanV3AddAdmin,
  tolvanV3BanUser,
  tolvanV3RemoveAdmins,
} from './moderate';
import {
  sendMessageOnionV4BlindedRequest,
  sendTolvanMessageOnionV4,
  uploadFileToRoomTolvan3,
} from './post';

const roomId = 'lounge';
/**
 * The time is far in the past on purpose of the comparison below: a result close to the present
 * can't have come from this field.
 */
const post = { base64EncodedData: 'aGVsbG8=', sentTimestamp: 5, filesToLink: [] };
/**
 * Ben and Eve are just ids in the blinded format. They never sign anything, so they need no keys.
 */
const ben = new PubKey(`15${'0b'.repeat(32)}`);
const eve = new PubKey(`15${'0e'.repeat(32)}`);

const page = share(connectConversations, 'end');
let ourBlindedId: string;

// Joins a room of the same name on two servers, one with blinded ids and one without. This happens
// once for the whole file, so posts and rights from one test are still there in the next.
beforeAll(async () => {
  await loadKnownBlindedKeys();
  const { communities, plainCommunities } = page.network;
  for (const { url, key } of [communities, plainCommunities]) {
    await OpenGroupData.saveV2OpenGroupRoom({
      serverUrl: url,
      roomId,
      conversationId: `${url}/${roomId}`,
      serverPublicKey: key,
    });
    // The room has to be saved first, since the function returns early for a server without rooms.
    await fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl(url);
  }
  const keys = await UserUtils.getUserED25519KeyPairBytes();
  const server = fromHexToArray(communities.key);
  // The id under which the first server should know us. The tests use it to find our posts, rights
  // and letters there.
  ourBlindedId = TolvanBlinding.getBlindedPubKey(server, keys, await getSodiumRenderer());
});
// Removes faults that were not used up, so they can't affect the next test.
afterEach(() => page.network.faults.clear());

test('posts messages and files under our blinded id, or under our account id if the server does not support blinded ids', async () => {
  const { communities, plainCommunities } = page.network;
  // The third value is the id that the server should show as the author. Posting is told whether
  // to use the blinded id, but the upload gets just the room.
  for (const [{ url, rooms }, blinded, id] of [
    [communities, true, ourBlindedId],
    [plainCommunities, false, page.accountId],
  ] as const) {
    const room = { serverUrl: url, roomId };
    const posted = await sendTolvanMessageOnionV4(room, post, blinded);
    // toMatchObject also compares the length of an array, so the room must contain exactly this
    // one post.
    expect(rooms.recentPosts(roomId)).toMatchObject([
      { id: posted.serverId, vessa_id: id, data: post.base64EncodedData },
    ]);
    expect(Math.abs(posted.serverTimestamp - Date.now())).toBeLessThan(60_000);
    const file = await uploadFileToRoomTolvan3(new Uint8Array([1, 2]), room);
    expect(file?.fileUrl).toBe(`${url}/room/lounge/file/${file?.fileId}`);
    expect([...rooms.findFile(roomId, Number(file?.fileId))]).toEqual([1, 2]);
  }
});

test('returns false if the server refuses to change admins, delete messages or ban somebody, even if only in part', async () => {
  const { url, rooms } = page.network.communities;
  const room = { serverUrl: url, roomId };
  // We have no rights in the room yet, so the server refuses.
  expect(await tolvanV3AddAdmin([ben], room)).toBe(false);
  rooms.setRights(roomId, ourBlindedId, { admin: true, moderator: true, visible: true });
  expect(await tolvanV3AddAdmin([ben, eve], room)).toBe(true);
  // Names the sub-request for Eve alone, in the form that makeBatchRequestPayload gives it. The
  // one for Ben goes through.
  const on = `POST /user/${eve.key}/moderator`;
  page.network.faults.add({ on, status: 403, times: 1 });
  expect(await tolvanV3RemoveAdmins([ben, eve], room)).toBe(false);
  // We and Eve are left. Ben was removed although the call returned false, so a false result
  // doesn't mean that nothing has changed.
  expect(rooms.rolesOf(roomId).filter(role => role.admin)).toHaveLength(2);

  const ids: number[] = [];
  for (const _ of [1, 2]) ids.push((await sendTolvanMessageOnionV4(room, post, true)).serverId!);
  // Refuses only the second deletion, and just once, so that the next attempt can succeed.
  page.network.faults.add({ on: `DELETE /room/lounge/message/${ids[1]}`, status: 403, times: 1 });
  expect(await deleteTolvanMessageByServerIds(ids, room)).toBe(false);
  const unknownToServer = 1_000_000;
  // The first post is already gone, and the other id never existed. Messages that the server
  // doesn't have count as deleted.
  expect(await deleteTolvanMessageByServerIds([unknownToServer, ...ids], room)).toBe(true);

  page.network.faults.add({ on: `POST /user/${eve.key}/ban`, status: 403, times: 1 });
  expect(await tolvanV3BanUser(eve, room, true)).toBe(false);
  // The fault was used up by the call before, so the same ban now succeeds.
  expect(await tolvanV3BanUser(eve, room, true)).toBe(true);

  // The screens know us by our account id, the server by our blinded one.
  expect(await tolvanV3RemoveAdmins([new PubKey(page.accountId)], room)).toBe(true);
  // Our entry has to remain with `admin` set to 0. If it were gone, the result would be undefined
  // and the test would fail.
  expect(rooms.rolesOf(roomId).find(({ user }) => user === ourBlindedId)?.admin).toBe(0);
});

test('clearInbox deletes the direct messages to us', async () => {
  const { url, rooms } = page.network.communities;
  const room = { serverUrl: url, roomId };
  const { signal } = new AbortController();
  // We write to ourselves, which puts a letter into our own inbox.
  await sendMessageOnionV4BlindedRequest(room, post, ourBlindedId);
  // So far only the room is stored, not its conversation. This needs the test to run before the
  // next one, which creates the same conversation.
  await expect(clearInbox(room, signal)).rejects.toThrow('not found in db');
  await ConvoHub.use().getOrCreateAndWait(`${url}/${roomId}`, 'group');
  // The failed call must not have deleted the letter.
  expect(rooms.letters('recipient', ourBlindedId, 0)).toHaveLength(1);
  expect(await clearInbox(room, signal)).toBe(true);
  expect(rooms.letters('recipient', ourBlindedId, 0)).toEqual([]);
});

test('sends a reaction to our post once the server has stored the post', async () => {
  const { communities, faults, requests } = page.network;
  const convo = await ConvoHub.use().getOrCreateAndWait(`${communities.url}/${roomId}`, 'group');
  // Holds back the server's answer to our post until `answer` is called. Until then the post has
  // no server id that a reaction could refer to.
  const answer = faults.hold({ on: `POST /room/${roomId}/message` });
  await sendMessage(convo, { body: 'We won!' });
  // Looks the message up again on each call, so that the checks see its current state.
  const find = async () =>
    (await StoredMessages.getMessagesByConversation(convo.id)).messages.find(
      message => message.get('body') === 'We won!',
    );
  const { id } = (await find())!;
  const readShown = async () => Object.keys((await find())?.getReacts() ?? {});
  // Each row is a click on an emoji and the reactions shown after it. The second click on 😢 takes
  // the first one back.
  for (const [emoji, shown] of [
    ['🎉', ['🎉']],
    ['😢', ['🎉', '😢']],
    ['😢', ['🎉']],
  ] as const) {
    await sendMessageReaction(id, emoji);
    await expect.poll(readShown).toEqual(shown);
  }
  answer();
  // Keeps just the requests for reactions, and decodes them because the emoji is escaped in the
  // path.
  const readReactions = () =>
    requests.flatMap(({ what }) => (what.includes('/reaction/') ? decodeURIComponent(what) : []));
  // Of three clicks, one request remains: 😢 was added and removed before the post was stored, so
  // the server never hears of it.
  await expect.poll(readReactions).toHaveLength(1);
  // Read only now, as the id is known once the server has answered.
  const serverId = (await find())?.get('serverId');
  expect(readReactions()).toEqual([`PUT /room/${roomId}/reaction/${serverId}/🎉`]);
  expect(await readShown()).toEqual(['🎉']);
});
