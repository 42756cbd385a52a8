import { expect, test, vi } from 'vitest';
import { Data } from '../../../data/data';
import { publishIsOnline } from '../../../network/onions/network_status';
import { share } from '../../../util/testing/share';
import { ConvoHub } from '../../conversations/registry';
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
