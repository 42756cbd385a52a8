/** Decrypts the new messages of a poll and lets each be received, one after the other. */
import partition from 'lodash/partition.js';
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str, fromBase64ToArray, toHex } from '../../../util/string';
import { uuidV4 } from '../../../util/uuid';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { MultiEncryptWrapperActions } from '../../../webworker/wrappers/static_wrappers';
import { handleSwarmContentDecryptedWithTimeout } from '../content/receive';
import { SwarmDecodedEnvelope, type SwarmOrigin } from '../envelopes';
import { isNewerFormatData } from '../unsupported/detect';
import { UnsupportedMessages } from '../unsupported/retain';
import { logTrace } from './log_trace';
import type { RetrievedMessage } from './retrieved_items';

type DecryptedMessage = Awaited<
  ReturnType<typeof MultiEncryptWrapperActions.decryptFor1o1>
>[number];

interface StoredItem {
  item: RetrievedMessage;
  rawData: Uint8Array;
}

/** Gives those that need not come again. */
export async function receiveOurMessages(
  accountId: string,
  items: RetrievedMessage[],
): Promise<RetrievedMessage[]> {
  const [newerFormat, current] = partition(items.map(decode), ({ rawData }) =>
    isNewerFormatData(rawData),
  );
  const retained = await handleNewerFormatMessages(newerFormat, accountId);
  if (current.length === 0) return retained;
  const ed25519PrivateKeyHex = toHex(await UserUtils.getUserEd25519Seed());
  const decrypted = await MultiEncryptWrapperActions.decryptFor1o1(current.map(toInput), {
    ed25519PrivateKeyHex,
  });
  return [...retained, ...(await handleDecryptedMessagesForSwarm(current, decrypted))];
}

/** Nothing while the group's keys are still to come: then its messages have to come again. */
export async function receiveGroupMessages(
  groupPk: GroupPubkeyType,
  items: RetrievedMessage[],
): Promise<RetrievedMessage[] | undefined> {
  const groupEncKeys = await MetaGroupWrapperActions.keyGetAll(groupPk);
  if (groupEncKeys.length === 0) {
    logTrace(`No groupEncKeys for group: ${ed25519Str(groupPk)} yet. Skipping`);
    return undefined;
  }
  if (items.length === 0) return [];
  const encrypted = items.map(decode);
  const decrypted = await MultiEncryptWrapperActions.decryptForGroup(encrypted.map(toInput), {
    ed25519GroupPubkeyHex: groupPk,
    groupEncKeys,
  });
  return handleDecryptedMessagesForSwarm(encrypted, decrypted, groupPk);
}

async function handleNewerFormatMessages(
  items: StoredItem[],
  swarmPublicKey: string,
): Promise<RetrievedMessage[]> {
  const retained: RetrievedMessage[] = [];
  for (const { item, rawData } of items) {
    const { namespace, hash, storedAt: storedAtMs, expiration: expirationMs } = item;
    try {
      await UnsupportedMessages.handleNewerFormatMessage({
        ...{ swarmPublicKey, namespace, hash, rawData, storedAtMs, expirationMs },
      });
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

/**
 * What nobody can read is left out of the result: the node may have garbled it, and another one may
 * still bring it whole.
 */
async function handleDecryptedMessagesForSwarm(
  items: StoredItem[],
  decrypted: DecryptedMessage[],
  groupPk?: GroupPubkeyType,
): Promise<RetrievedMessage[]> {
  const received: RetrievedMessage[] = [];
  for (const message of decrypted) {
    const { item, rawData } = items[Number(message.messageHash)];
    received.push(item);
    if (message.decodedEnvelope.contentPlaintextUnpadded.length === 0) continue;
    const swarmPublicKey = groupPk ?? UserUtils.getOurPubKeyStrFromCache();
    const decodedEnvelope = buildSwarmDecodedEnvelope({
      decrypted: { ...message, messageHash: item.hash },
      groupPk,
      swarmOrigin: {
        swarmPublicKey,
        namespace: item.namespace,
        rawData,
        storedAtMs: item.storedAt,
      },
      messageExpirationFromRetrieve: item.expiration,
    });
    await handleSwarmContentDecryptedWithTimeout({ decodedEnvelope });
  }
  return received;
}

export function buildSwarmDecodedEnvelope({
  decrypted: { messageHash, decodedEnvelope },
  groupPk,
  ...rest
}: {
  decrypted: DecryptedMessage;
  /** of a message that was read in a group */
  groupPk?: GroupPubkeyType;
  swarmOrigin: SwarmOrigin;
  messageExpirationFromRetrieve: number | null;
  replayedPlaceholder?: { wasRead: boolean };
}): SwarmDecodedEnvelope {
  const { vessaId, contentPlaintextUnpadded, envelope } = decodedEnvelope;
  return new SwarmDecodedEnvelope({
    id: uuidV4(),
    source: groupPk ?? vessaId,
    senderIdentity: groupPk ? vessaId : '',
    contentDecrypted: contentPlaintextUnpadded,
    receivedAtMs: NetworkTime.now(),
    sentAtMs: envelope.timestampMs,
    messageHash,
    ...rest,
  });
}

function decode(item: RetrievedMessage): StoredItem {
  return { item, rawData: fromBase64ToArray(item.data) };
}

/** The position stands for the hash, which several versions of an item may share. */
function toInput({ rawData }: StoredItem, position: number) {
  return { envelopePayload: rawData, messageHash: String(position) };
}
