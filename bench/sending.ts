/** Measures sending a text with the real database, to a local network in another process. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { joinNetwork } from '../devnet/join';
import { Data } from '../ts/data/data';
import { UserUtils } from '../ts/identity/user';
import type { ConversationModel } from '../ts/messaging/conversations/conversation';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { MessageModel } from '../ts/messaging/messages/message';
import { readPendingIds } from '../ts/messaging/sending/queue/pending_message_cache';
import { sendMessage } from '../ts/messaging/sending/send_message';
import { startConversations } from '../ts/messaging/testing/start_conversations';
import { SnodePool } from '../ts/network/nodes/snode_pool';
import { publishIsOnline } from '../ts/network/onions/network_status';
import { BatchRequests } from '../ts/network/storage/batch_requests';
import { NetworkTime } from '../ts/network/storage/network_time';
import { StoreUserMessageSubRequest } from '../ts/network/storage/sub_requests/store';
import { connectTo } from '../ts/network/testing/connect_client';
import type { Deployment } from '../ts/shared/deployment';
import type { PubkeyType } from '../ts/shared/pub_key';
import { findMedian, measureMs } from './measure';
import type { Row } from './row';

const ROUNDS = 100;
/**
 * These rounds run like the others, but their times are thrown away.
 */
const WARM_UP = 10;
/** The size of the sent text with its envelope. For comparison, the same number of random bytes is sent. */
const MESSAGE_BYTES = 432;

/**
 * Joins the test network, connects this client to it and starts the conversations, then times two
 * ways of sending to the same contact. The table shows the medians, so a few slow rounds hardly
 * change it.
 */
export async function benchSending(): Promise<Row[]> {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-bench-'));
  const { deployment, leave, ended } = await joinNetwork({ folder, lingerSeconds: 0 });
  const disconnect = await connectTo(deployment as Deployment);
  const page = await startConversations();
  publishIsOnline(true);
  try {
    const ben = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
    const [ours, beside]: [number[], number[]] = [[], []];
    // Take turns with a function that only stores the two messages, so that other work of the machine slows
    // down both measurements.
    for (let round = 0; round < WARM_UP + ROUNDS; round++) {
      // The elements of the array are evaluated in order, so the second measurement starts when
      // the first has ended.
      const times = [await measureMs(() => sendText(ben)), await measureMs(() => doTheLeast(ben))];
      // Skips the first 10 of 110 rounds, so that 100 remain.
      if (round < WARM_UP) continue;
      ours.push(times[0]);
      beside.push(times[1]);
    }
    const [oursMs, besideMs] = [findMedian(ours), findMedian(beside)];
    return [
      {
        what: 'send a text, with its copy for our other devices',
        ours: `${oursMs.toFixed(1)} ms`,
        beside: `${besideMs.toFixed(1)} ms (storing two messages through three hops, saving the row twice)`,
        ratio: oursMs / besideMs,
        aim: 2,
      },
    ];
  } finally {
    // Leaving must come first, because `ended` is awaited right after it. The folder was handed to
    // the network, so it is deleted once the network has ended and the client is disconnected.
    leave();
    await Promise.all([disconnect(), page.end(), ended]);
    rmSync(folder, { recursive: true });
  }
}

/**
 * Counts a text as sent when nothing is pending any more, which is later than when `sendMessage`
 * returns.
 */
async function sendText(convo: ConversationModel): Promise<void> {
  await sendMessage(convo, { body: 'See you at eight, and bring the drums' });
  // The job itself does nothing. What matters is waiting for its turn in the conversation's queue.
  await convo.queueJob(() => {});
  // Wait until the copy for our other devices is sent as well. The message is pending until then.
  while (readPendingIds().size > 0) await setTimeout(1);
}

/**
 * The yardstick: for the contact and then for our own account, saves the row and stores one
 * message. The four steps run strictly one after the other.
 */
async function doTheLeast({ id }: ConversationModel): Promise<void> {
  const message = new MessageModel({ conversationId: id, type: 'outgoing', body: 'bare' });
  for (const destination of [id, UserUtils.getOurPubKeyStrFromCache()]) {
    await Data.saveMessage(message.cloneAttributes());
    await store(destination as PubkeyType);
  }
}

/**
 * Sends random bytes of the usual message size to a node that is responsible for the destination.
 * They are created anew for each call, so no two requests carry the same content. Nothing here
 * catches an error, so a failed request ends the benchmark instead of being counted as a fast one.
 */
async function store(destination: PubkeyType): Promise<void> {
  await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [
      new StoreUserMessageSubRequest({
        destination,
        plainTextBuffer: null,
        dbMessageIdentifier: null,
        createdAtNetworkTimestamp: NetworkTime.now(),
        encryptedData: crypto.getRandomValues(new Uint8Array(MESSAGE_BYTES)),
        ttlMs: 60_000,
        getNow: NetworkTime.now,
      }),
    ],
    targetNode: await SnodePool.getNodeFromSwarmOrThrow(destination),
    associatedWith: destination,
    method: 'sequence',
    timeoutMs: 10_000,
  });
}
