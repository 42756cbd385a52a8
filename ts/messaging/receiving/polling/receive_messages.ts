/** Decrypts the new messages of a poll and handles them one after the other. */
import chunk from 'lodash/chunk.js';
import partition from 'lodash/partition.js';
import { PellamService } from '../../../../protos';
import { PubKey } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { raceAgainstTime } from '../../../util/promise';
import { ed25519Str, fromBase64ToArray } from '../../../util/string';
import { innerHandleSwarmContentMessage } from '../content/handle_content';
import { buildSwarmDecodedEnvelope, type DecryptedMessage, decryptStored } from '../decrypt';
import { getEnvelopeId, type SwarmDecodedEnvelope } from '../envelopes';
import { trackReceiving } from '../receiving_work';
import { canStore } from '../store_message/can_store';
import { isNewerFormatData } from '../unsupported/detect';
import { UnsupportedMessages } from '../unsupported/retain';
import { logTrace } from './log_trace';
import type { RetrievedMessage } from './retrieved_items';

/**
 * How many messages are decrypted at once. With more, the first messages would appear later. With fewer,
 * storing would be slower, because each chat stores the messages that arrive together in one go.
 */
const DECRYPTED_AT_ONCE = 100;

interface StoredItem {
  item: RetrievedMessage;
  rawData: Uint8Array;
}

export interface Received {
  /** Messages that need not be fetched again once they are stored. */
  items: RetrievedMessage[];
  /** The same messages, decrypted, except those that only a newer version of the application can read. */
  envelopes: SwarmDecodedEnvelope[];
  /** False if some messages have to be fetched again, because they could not be decrypted or stored yet. */
  isComplete: boolean;
}

/**
 * Decrypts and handles the messages. Returns those that need not be fetched again. Messages that can't be
 * decrypted are not among them: a node may have garbled them, or the keys of their group are still missing.
 */
export async function receiveMessages(
  swarmPublicKey: string,
  items: RetrievedMessage[],
): Promise<Received> {
  const isOurSwarm = !PubKey.is03Pubkey(swarmPublicKey);
  const [newerFormat, current] = partition(
    items.map((item): StoredItem => ({ item, rawData: fromBase64ToArray(item.data) })),
    ({ rawData }) => isOurSwarm && isNewerFormatData(rawData),
  );
  const received = await handleNewerFormatMessages(newerFormat, swarmPublicKey);
  const areRetained = received.length === newerFormat.length || (await canStore());
  const envelopes: SwarmDecodedEnvelope[] = [];
  const portions = chunk(current, DECRYPTED_AT_ONCE);
  const followUps: Array<() => Promise<void>> = [];
  let next = decryptPortion(swarmPublicKey, portions[0]);
  for (const [index, portion] of portions.entries()) {
    const decrypted = await next;
    if (!decrypted) return { items: received, envelopes, isComplete: false };
    // The worker already decrypts the next messages while these are handled.
    next = decryptPortion(swarmPublicKey, portions[index + 1]);
    for (const [position, message] of decrypted.entries()) {
      if (!message) continue;
      const { item, rawData } = portion[position];
      const envelope = buildEnvelope(swarmPublicKey, item, rawData, message);
      const handle = async () => {
        const isEmpty = envelope.contentDecrypted.length === 0;
        if (!isEmpty) await handleSwarmContentDecryptedWithTimeout(envelope);
        received.push(item);
        envelopes.push(envelope);
      };
      if (refersToOthers(message)) followUps.push(handle);
      else await handle();
    }
  }
  for (const handle of followUps) await handle();
  return { items: received, envelopes, isComplete: areRetained };
}

/**
 * Returns true for messages that refer to other messages, such as deletions and reactions. They are handled
 * last. Their dates are no help: the nodes' clocks differ, so a deletion may have an earlier date than its
 * message.
 */
function refersToOthers({ contentPlaintextUnpadded }: DecryptedMessage): boolean {
  try {
    const { unsendRequest, receiptMessage, dataMessage } =
      PellamService.Content.decode(contentPlaintextUnpadded);
    const { reaction, groupUpdateMessage } = dataMessage ?? {};
    return Boolean(
      unsendRequest || receiptMessage || reaction || groupUpdateMessage?.deleteMemberContent,
    );
  } catch {
    return false;
  }
}

/** Decrypts some of the messages. Never rejects. Returns null if they have to be fetched again. */
async function decryptPortion(
  swarmPublicKey: string,
  portion: StoredItem[] = [],
): Promise<Array<DecryptedMessage | undefined> | null> {
  if (portion.length === 0) return [];
  try {
    const rawData = portion.map(stored => stored.rawData);
    const decrypted = await decryptStored(swarmPublicKey, rawData);
    if (!decrypted) {
      logTrace(`No groupEncKeys for group: ${ed25519Str(swarmPublicKey)} yet. Skipping`);
    }
    return decrypted;
  } catch (error) {
    log.warn('SwarmPolling: failed to decrypt messages: ', (error as Error)?.message);
    return null;
  }
}

function buildEnvelope(
  swarmPublicKey: string,
  { hash: messageHash, namespace, storedAt: storedAtMs, expiration }: RetrievedMessage,
  rawData: Uint8Array,
  decrypted: DecryptedMessage,
): SwarmDecodedEnvelope {
  return buildSwarmDecodedEnvelope({
    decrypted,
    messageHash,
    swarmOrigin: { swarmPublicKey, namespace, rawData, storedAtMs },
    messageExpirationFromRetrieve: expiration,
  });
}

/**
 * Handles a decrypted message from a swarm. Never rejects. Stops waiting after a minute, so that a slow
 * message does not hold up the others.
 */
async function handleSwarmContentDecryptedWithTimeout(
  decodedEnvelope: SwarmDecodedEnvelope,
): Promise<void> {
  const handling = innerHandleSwarmContentMessage({ decodedEnvelope });
  trackReceiving(handling);
  try {
    await raceAgainstTime(handling, DURATION.MINUTES, () => new Error('timer expired'));
  } catch (error) {
    const id = getEnvelopeId(decodedEnvelope);
    log.error(
      `handleSwarmContentDecryptedWithTimeout ${(error as Error).message} for envelope ${id}`,
    );
  }
}

async function handleNewerFormatMessages(
  items: StoredItem[],
  swarmPublicKey: string,
): Promise<RetrievedMessage[]> {
  const retained: RetrievedMessage[] = [];
  for (const { item, rawData } of items) {
    const { namespace, hash, storedAt: storedAtMs, expiration: expirationMs } = item;
    const origin = { swarmPublicKey, namespace, rawData, storedAtMs };
    try {
      await UnsupportedMessages.handleNewerFormatMessage({ ...origin, hash, expirationMs });
      retained.push(item);
    } catch (error) {
      log.warn(
        'SwarmPolling: failed to retain a newer format message: ',
        (error as Error)?.message,
      );
    }
  }
  return retained;
}
