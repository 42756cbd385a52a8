/** Measures polling one busy community room, and many quiet ones. */
import sodium from 'libsodium-wrappers-sumo';
import { loadKnownBlindedKeys } from '../ts/messaging/communities/blinded_ids';
import { handleBatchPollResults } from '../ts/messaging/communities/polling/results/handle_results';
import { OpenGroupServerPoller } from '../ts/messaging/communities/polling/server_poller';
import { fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl } from '../ts/messaging/communities/requests/capabilities';
import { OpenGroupData } from '../ts/messaging/communities/rooms';
import { signPost } from '../ts/messaging/communities/testing/sign_post';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { createPublicMessageSentFromNotUs } from '../ts/messaging/messages/create_message';
import { commitNewMessages } from '../ts/messaging/messages/message';
import { waitForReceiving } from '../ts/messaging/receiving/receiving_work';
import { connectConversations } from '../ts/messaging/testing/connect_conversations';
import { callUtilsWorker } from '../ts/webworker/call_utils_worker';
import { measureMs } from './measure';
import type { Row } from './row';

const POSTS = 1000;
const AUTHORS = 20;
const ROOMS = 50;
const POLLS = 10;

export async function benchCommunities(): Promise<Row[]> {
  const page = await connectConversations();
  await loadKnownBlindedKeys();
  const { url: serverUrl, key: serverPublicKey, rooms } = page.network.communities;
  const ids: string[] = [];
  // Each room is set up in three places: the test network, the saved rooms and the conversations.
  // The position in ids equals the room number, so ids[2] belongs to room2.
  for (let number = 0; number < ROOMS; number++) {
    const roomId = `room${number}`;
    const conversationId = `${serverUrl}/${roomId}`;
    rooms.add(roomId, roomId, '');
    ids.push(conversationId);
    const room = { serverUrl, roomId, conversationId, serverPublicKey };
    await OpenGroupData.saveV2OpenGroupRoom(room);
    await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  }

  // The poller gets the rooms that are saved by now, so it must be created after the loop.
  const poller = new OpenGroupServerPoller(await OpenGroupData.getAllV2OpenGroupRooms());
  // One poll runs before the measurement, so that work needed only the first time doesn't count.
  await poller.compactPoll();
  await waitForReceiving();
  let [polls, bareRequests] = [0, 0];
  for (let round = 0; round < POLLS; round++) {
    polls += await measureMs(() => poller.compactPoll());
    // The baseline makes one request and then saves the rooms one after another, 50 in each round.
    // The round serves as the saved value, so it differs from that of the round before.
    bareRequests += await measureMs(async () => {
      await fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl(serverUrl);
      for (const id of ids) {
        await OpenGroupData.changeRooms([id], () => ({ maxMessageFetchedSeqNo: round }));
      }
    });
  }
  // Stop the poller before the posts are measured, so that its polls can't compete with them.
  poller.stop();

  // Hands over posts as if the server had answered a batch request. The one reply in the body
  // belongs to the one request in the list. Waiting for the receiving work makes the storing part
  // of the measured time.
  const receive = async (roomId: string, rows: Post[]) => {
    const reply = { status_code: 200, body: [{ code: 200, body: rows }], bodyBinary: null };
    await handleBatchPollResults(serverUrl, reply, [{ type: 'messages', messages: { roomId } }]);
    await waitForReceiving();
  };
  // A first batch in another room goes unmeasured, as a warm-up. The three batches have the post
  // ids 1 to 1000, 1001 to 2000 and 2001 to 3000, so no id occurs twice.
  await receive('room0', writePosts(0));
  const posts = writePosts(POSTS);
  const storing = await measureMs(() => receive('room1', posts));
  const bare = await measureMs(() => checkAndSave(ids[2], writePosts(2 * POSTS)));
  await page.end();
  return [
    {
      what: `a poll with ${POSTS} new posts until they are stored`,
      ours: `${storing.toFixed(0)} ms`,
      beside: `${bare.toFixed(0)} ms (the bare signature checks and saves)`,
      ratio: storing / bare,
      aim: 2,
    },
    {
      what: `a poll of ${ROOMS} quiet rooms`,
      ours: `${(polls / POLLS).toFixed(0)} ms`,
      beside: `${(bareRequests / POLLS).toFixed(0)} ms (GET /capabilities and as many saved rows)`,
      ratio: polls / bareRequests,
      aim: 2,
    },
  ];
}

type Post = ReturnType<typeof writePosts>[number];

/**
 * The key pairs are new in each call, so batches share no authors. The posts go round the 20
 * authors, which makes 50 posts each: index 21 gets author 1. The signing times lie up to a second
 * back, and none is in the future.
 */
function writePosts(firstId: number) {
  const authors = Array.from({ length: AUTHORS }, () => sodium.crypto_sign_keypair());
  return Array.from({ length: POSTS }, (_, index) => {
    const id = firstId + index + 1;
    return signPost({
      id,
      dataMessage: { body: `This is the post number ${id}` },
      author: authors[index % AUTHORS],
      sigTimestamp: Date.now() - POSTS + index,
    });
  });
}

async function checkAndSave(conversationId: string, posts: Post[]): Promise<void> {
  const checks = posts.map(({ vessa_id, data, signature }) => ({
    sender: vessa_id,
    base64EncodedData: data,
    base64EncodedSignature: signature,
  }));
  // The result of the checks is not used, since the baseline needs only their cost.
  await callUtilsWorker('verifyAllSignatures', checks);
  await commitNewMessages(
    posts.map(({ id, vessa_id, posted }) => {
      // The factor turns seconds into milliseconds: 1,700,000,000 becomes 1,700,000,000,000.
      const facts = { conversationId, serverId: id, serverTimestamp: posted * 1000 };
      const model = createPublicMessageSentFromNotUs({ ...facts, sender: vessa_id });
      model.set({ body: `This is the post number ${id}` });
      return model;
    }),
  );
}
