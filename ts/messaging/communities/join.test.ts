/*
 * Tests joining rooms through `joinOpenGroupV2WithUIEvents`, including after failures. An active
 * conversation is not enough, because new posts also need a poller for the server, so the first
 * test checks both together. Each test joins a room of its own.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Data } from '../../data/data';
import { share } from '../../util/testing/share';
import { ConvoHub } from '../conversations/registry';
import { connectMessenger } from '../testing/connect_messenger';
import { joinOpenGroupV2WithUIEvents } from './join';
import { getOpenGroupManager } from './polling/community_manager';
import { OpenGroupData } from './rooms';

const page = share(connectMessenger, 'end');
afterEach(() => page.network.faults.clear());

/**
 * Joins a room of the local network's server by its `http:` address. The application replaces this with the
 * `https:` address.
 */
function join(room: string): Promise<boolean> {
  const { url, key } = page.network.communities;
  return joinOpenGroupV2WithUIEvents(`${url}/${room}?public_key=${key}`, false);
}

/**
 * The pollers are stored under the `https:` address, so the address that `join` uses would find
 * none.
 */
const getServerUrl = () => page.network.communities.url.replace('http:', 'https:');
const isPolled = () => getOpenGroupManager().pollers.has(getServerUrl());

test('joins a room again if the first attempt was interrupted or could not be saved', async () => {
  const [serverUrl, serverPublicKey] = [getServerUrl(), page.network.communities.key];
  const conversationId = `${serverUrl}/kitchen`;
  const room = { serverUrl, serverPublicKey, conversationId, roomId: 'kitchen' };
  // Store what the application leaves behind if it ends while it is joining the room.
  await OpenGroupData.saveV2OpenGroupRoom(room);
  const convo = await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');

  const fullDisk = vi.spyOn(Data, 'saveConversation').mockRejectedValue(new Error('no space'));
  expect(await join('kitchen')).toBe(false);
  // If the conversation stayed active after the failed save, the next attempt would be refused as
  // already joined.
  expect([convo.isActive(), isPolled()]).toEqual([false, false]);
  fullDisk.mockRestore();

  expect(await join('kitchen')).toBe(true);
  expect([convo.isActive(), isPolled()]).toEqual([true, true]);
  // Joining a joined room saves it again. If that fails, the result is still false and nothing is
  // thrown.
  vi.spyOn(Data, 'saveConversation').mockRejectedValueOnce(new Error('no space'));
  expect(await join('kitchen')).toBe(false);
});

test('a pinned room stays pinned if the user joins it again by an address in capital letters', async () => {
  await join('lounge');
  const lounge = ConvoHub.use().getOrThrow(`${getServerUrl()}/lounge`);
  await lounge.togglePinned();
  // The server answers with `lounge` although `LOUNGE` was requested. The join goes by the
  // server's id, finds that conversation active and so leaves its priority alone.
  const body = { token: 'lounge', name: 'Lounge' };
  page.network.faults.add({ on: 'GET /room/LOUNGE', status: 200, body });
  expect(await join('LOUNGE')).toBe(true);
  expect(lounge.isPinned()).toBe(true);
  expect(ConvoHub.use().get(`${getServerUrl()}/LOUNGE`)).toBeUndefined();
});
