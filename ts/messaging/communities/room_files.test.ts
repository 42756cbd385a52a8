/*
 * Fetches pictures and files of a room from the community server of a test network, and checks
 * both the results and how many requests arrive there. The tests share one conversation, and
 * `room_files.ts` remembers its last unusable picture between calls, so the order of the fetches
 * matters.
 */
import { beforeAll, expect, test } from 'vitest';
import { Data } from '../../data/data';
import { share } from '../../util/testing/share';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { connectMessenger } from '../testing/connect_messenger';
import { setPollInfo } from './room_details';
import {
  fileDetailsToURL,
  tolvanV3FetchFileByFileID,
  tolvanV3FetchPreviewAndSaveIt,
} from './room_files';
import { OpenGroupData } from './rooms';

const page = share(connectMessenger, 'end');
let lounge: ConversationModel;

beforeAll(async () => {
  await Data.generateAttachmentKeyIfEmpty();
  const outputBuffer = new Uint8Array([1]);
  const avatar = { mainAvatarDetails: { outputBuffer, size: 1 }, avatarFallback: null };
  // Each image job gets the same one-byte picture as its answer, so the tests can upload plain
  // text as a picture.
  page.database.main.handle('image-job', () => avatar);
  await OpenGroupData.saveV2OpenGroupRoom(getRoom());
  lounge = await ConvoHub.use().getOrCreateAndWait(getRoom().conversationId, 'group');
});

function getRoom() {
  const { url: serverUrl, key: serverPublicKey } = page.network.communities;
  const conversationId = `${serverUrl}/lounge`;
  return { serverUrl, serverPublicKey, conversationId, roomId: 'lounge', capabilities: ['blind'] };
}

/**
 * Fetches the picture of the room, as each poll does. Returns how many requests for it the server has
 * received.
 */
async function fetchPicture(fileId: number): Promise<number> {
  const { requests } = page.network;
  // `requests` keeps growing across the tests, so only the entries added after this point are
  // counted.
  const before = requests.length;
  const imageFullUrl = fileDetailsToURL({ ...getRoom(), fileId });
  await tolvanV3FetchPreviewAndSaveIt({ ...getRoom(), imageFullUrl });
  const what = `GET /room/lounge/file/${fileId}`;
  return requests.slice(before).filter(request => request.what === what).length;
}

test('fetches the picture of a room again after an outage, but not if the server does not have it', async () => {
  const { communities, faults } = page.network;
  const missing = 999;
  // The first call learns that the file is unavailable and remembers its URL; the second returns
  // before it sends anything.
  expect([await fetchPicture(missing), await fetchPicture(missing)]).toEqual([1, 0]);

  const picture = communities.rooms.addFile('lounge', Buffer.from('picture'));
  // A 503 must not mark the picture as unusable, or the fetch after the outage would send no
  // request.
  const endOutage = faults.add({ on: `GET /room/lounge/file/${picture}`, status: 503 });
  await fetchPicture(picture);
  expect(lounge.hasAvatar()).toBe(false);
  endOutage();
  // The first call stores the picture, and the second stops because the conversation's avatar
  // pointer already equals the URL.
  expect([await fetchPicture(picture), await fetchPicture(picture)]).toEqual([1, 0]);
  expect(lounge.getAvatarPointer()).toContain(`/file/${picture}`);
});

test('removes the picture of a room after the server has removed it', async () => {
  await fetchPicture(page.network.communities.rooms.addFile('lounge', Buffer.from('picture')));
  const poll = { write: true, active_users: 1 };
  // A poll without `details` says nothing about the picture, so it stays. Only details without an
  // image id remove it.
  await setPollInfo(lounge, poll);
  expect(lounge.hasAvatar()).toBe(true);
  await setPollInfo(lounge, { ...poll, details: { name: 'Lounge', image_id: null } });
  expect(lounge.hasAvatar()).toBe(false);
});

test('returns null if a community server answers with an error message instead of the file', async () => {
  const fileId = `${page.network.communities.rooms.addFile('lounge', Buffer.from('menu'))}`;
  expect(await tolvanV3FetchFileByFileID(getRoom(), fileId)).toEqual(
    new Uint8Array(Buffer.from('menu')),
  );
  // We don't know yet that the server requires blinded ids.
  const before = { ...getRoom(), capabilities: [] };
  expect(await tolvanV3FetchFileByFileID(before, fileId)).toBeNull();
});
