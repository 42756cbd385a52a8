/*
 * Feeds poll results to `setPollInfo` and checks what reaches the conversation, the room infos and
 * the listeners of `roomsChanged`. The setup saves a room with the capability `blind`, so the
 * polls can name us by the blinded id that belongs to the server's key. The tests share one
 * conversation and depend on their order: the second expects the name and admins that the first
 * has stored.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { getSodiumRenderer } from '../../identity';
import { listen } from '../../shared/events';
import { toHex } from '../../util/string';
import { share } from '../../util/testing/share';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { startConversations } from '../testing/start_conversations';
import { findCachedOurBlindedPubkeyOrLookItUp, loadKnownBlindedKeys } from './blinded_ids';
import { type PolledRoomInfo, setPollInfo } from './room_details';
import { getRoomInfo } from './room_infos';
import { OpenGroupData } from './rooms';

const SERVER = 'https://rooms.example';
const SERVER_KEY = toHex(new Uint8Array(32).fill(9));
const ID = `${SERVER}/lounge`;

const page = share(startConversations, 'end');
let lounge: ConversationModel;
let ourBlindedId: string;

beforeAll(async () => {
  await loadKnownBlindedKeys();
  await OpenGroupData.saveV2OpenGroupRoom({
    serverUrl: SERVER,
    roomId: 'lounge',
    conversationId: ID,
    serverPublicKey: SERVER_KEY,
    capabilities: ['blind', 'reactions', 'tolvan'],
  });
  lounge = await ConvoHub.use().getOrCreateAndWait(ID, 'group');
  lounge.setActiveAt(1);
  ourBlindedId = await findCachedOurBlindedPubkeyOrLookItUp(SERVER_KEY, await getSodiumRenderer());
});

const poll = (details: PolledRoomInfo['details'], rest?: Partial<PolledRoomInfo>) =>
  setPollInfo(lounge, { write: true, active_users: 7, details, ...rest });

test('setPollInfo stores admins and moderators, with our account id in place of our blinded id', async () => {
  expect(ourBlindedId).toMatch(/^15[0-9a-f]{64}$/);
  expect(lounge.getUsInThatConversation()).toBe(ourBlindedId);
  const [anna, ben] = [await page.makeId(2), await page.makeId(3)];
  const commit = vi.spyOn(lounge, 'commit');
  // We are a hidden admin under our blinded id, and Ben is both an admin and a hidden moderator.
  // Hidden ids are joined to the visible ones, so both roles must show up below.
  await poll({
    name: 'Lounge',
    description: 'Sit down',
    admins: [ben],
    hidden_admins: [ourBlindedId],
    moderators: [anna],
    hidden_moderators: [ben],
  });
  expect(commit).toHaveBeenCalledOnce();
  expect(lounge.getConversationModelProps()).toMatchObject({
    displayNameInProfile: 'Lounge',
    groupAdmins: [page.accountId, ben].sort(),
    weAreAdmin: true,
  });
  expect([anna, ben, page.accountId].map(id => lounge.isModerator(id))).toEqual([
    true,
    true,
    false,
  ]);

  const changed = vi.fn();
  const end = listen('roomsChanged', changed);
  // The same two admins in another order, one of them twice, count as no change: no event, and
  // still one commit. The missing moderator lists leave the known ones in place.
  await poll({ name: 'Lounge', description: 'Sit down', admins: [ourBlindedId, ben, ben] });
  expect([changed.mock.calls, commit.mock.calls.length]).toEqual([[], 1]);
  // Here `write` changes, which causes one event but no commit. The missing name keeps the old
  // one, and 0 active users keeps the count of 7.
  await poll({ description: 'Sit down' }, { write: false, active_users: 0 });
  end();
  expect([changed.mock.calls, commit.mock.calls.length]).toEqual([[[[ID]]], 1]);
  expect(getRoomInfo(ID)).toMatchObject({ canWrite: false, subscriberCount: 7 });
});

test('setPollInfo ignores invalid names and ids, and shortens long texts', async () => {
  const { groupAdmins } = lounge.getConversationModelProps();
  const nonsense = { name: 42, description: {}, admins: [null, 7, ...groupAdmins!] };
  await poll(nonsense as PolledRoomInfo['details']);
  expect(lounge.getConversationModelProps()).toMatchObject({
    displayNameInProfile: 'Lounge',
    groupAdmins,
  });
  // Unlike an unusable name, an unusable description replaces the stored one, with an empty text.
  expect(getRoomInfo(ID).roomDescription).toBe('');
  // U+202E, which reverses the direction of text, doesn't use up one of the 96 characters: it is
  // dropped before the name is cut.
  await poll({ name: `\u202E${'x'.repeat(100_000)}`, description: 'x'.repeat(100_000) });
  expect(lounge.getRealVessaUsername()).toBe('x'.repeat(96));
  expect(getRoomInfo(ID).roomDescription).toHaveLength(2000);
});

test('adds a community with its full address to our configuration', async () => {
  await lounge.togglePinned();
  expect(await UserGroupsWrapperActions.getAllCommunities()).toMatchObject([
    { baseUrl: SERVER, roomCasePreserved: 'lounge', pubkeyHex: SERVER_KEY, priority: 1 },
  ]);
});
