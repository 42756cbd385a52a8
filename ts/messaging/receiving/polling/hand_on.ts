/** Decrypts the new messages of a poll and lets each be received, one after the other. */
import partition from 'lodash/partition.js';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str, fromBase64ToArray } from '../../../util/string';
import { handleSwarmContentDecryptedWithTimeout } from '../content/receive';
import { buildSwarmDecodedEnvelope, decryptStored } from '../decrypt';
import { isNewerFormatData } from '../unsupported/detect';
import { UnsupportedMessages } from '../unsupported/retain';
import { logTrace } from './log_trace';
import type { RetrievedMessage } from './retrieved_items';

/**
 * Keeps the decoded bytes beside their item, because both decryption and the origin of the message
 * need them.
 */
interface StoredItem {
  item: RetrievedMessage;
  rawData: Uint8Array;
}

/**
 * Gives those that need not come again. What does not open is left out: a node may have garbled it, and
 * another one may still bring it whole. Nothing while a group's keys are still to come.
 */
export async function receiveMessages(
  swarmPublicKey: string,
  items: RetrievedMessage[],
): Promise<RetrievedMessage[] | undefined> {
  const isOurSwarm = !PubKey.is03Pubkey(swarmPublicKey);
  // For a group the first list is always empty, so all its items go to `decryptStored`.
  const [newerFormat, current] = partition(
    items.map((item): StoredItem => ({ item, rawData: fromBase64ToArray(item.data) })),
    ({ rawData }) => isOurSwarm && isNewerFormatData(rawData),
  );
  const received = await handleNewerFormatMessages(newerFormat, swarmPublicKey);
  const decrypted = await decryptStored(
    swarmPublicKey,
    current.map(({ rawData }) => rawData),
  );
  // Undefined differs from an empty list, which means that decryption ran but no item was
  // finished.
  if (!decrypted) {
    logTrace(`No groupEncKeys for group: ${ed25519Str(swarmPublicKey)} yet. Skipping`);
    return undefined;
  }
  // Entries line up with `current` by index. If the second of three items does not open, its entry
  // is skipped, and index 2 still leads to the third item. Filtering `decrypted` beforehand would
  // pair messages with the wrong hashes.
  for (const [index, message] of decrypted.entries()) {
    if (!message) continue;
    const { item, rawData } = current[index];
    const { hash: messageHash, namespace, storedAt: storedAtMs, expiration } = item;
    // A message without content counts as received and skips the handler. Otherwise the handler is
    // awaited before the next message starts, which keeps their order, and a false result leaves
    // the item out of the returned list.
    const isReceived =
      message.contentPlaintextUnpadded.length === 0 ||
      (await handleSwarmContentDecryptedWithTimeout({
        decodedEnvelope: buildSwarmDecodedEnvelope({
          decrypted: message,
          messageHash,
          swarmOrigin: { swarmPublicKey, namespace, rawData, storedAtMs },
          messageExpirationFromRetrieve: expiration,
        }),
      }));
    if (isReceived) received.push(item);
  }
  return received;
}

/**
 * Returns the items whose handler succeeded. Errors are caught for each item, so one failure
 * neither stops the others nor keeps the readable messages from being decrypted.
 */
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
