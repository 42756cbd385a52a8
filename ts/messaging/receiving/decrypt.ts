/** Decrypts messages from swarms: ours with the account's key, those of a group with the group's keys. */
import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import { PubKey } from '../../shared/pub_key';
import { toHex } from '../../util/string';
import { uuidV4 } from '../../util/uuid';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { SwarmDecodedEnvelope, type SwarmOrigin } from './envelopes';

export type DecryptedMessage = Awaited<
  ReturnType<typeof MultiEncryptWrapperActions.decryptFor1o1>
>[number]['decodedEnvelope'];

/**
 * Returns one result for each message, in the same order, and undefined where decrypting failed. Returns null
 * if the keys of a group have not arrived yet.
 */
export async function decryptStored(
  swarmPublicKey: string,
  messages: Uint8Array[],
): Promise<Array<DecryptedMessage | undefined> | null> {
  // Identify the messages by their position, not by their hash, because a dishonest node may return two
  // different messages with the same hash.
  const items = messages.map((envelopePayload, index) => ({
    envelopePayload,
    messageHash: String(index),
  }));
  const opened = PubKey.is03Pubkey(swarmPublicKey)
    ? await decryptOfGroup(swarmPublicKey, items)
    : await MultiEncryptWrapperActions.decryptFor1o1(items, {
        ed25519PrivateKeyHex: toHex(await UserUtils.getUserEd25519Seed()),
      });
  if (!opened) return null;
  const byPosition = new Map(
    opened.map(({ messageHash, decodedEnvelope }) => [messageHash, decodedEnvelope]),
  );
  return items.map(({ messageHash }) => byPosition.get(messageHash));
}

type Item = Parameters<typeof MultiEncryptWrapperActions.decryptForGroup>[0][number];

async function decryptOfGroup(groupPk: `03${string}`, items: Item[]) {
  const groupEncKeys = await MetaGroupWrapperActions.keyGetAll(groupPk);
  if (groupEncKeys.length === 0) return null;
  const keys = { ed25519GroupPubkeyHex: groupPk, groupEncKeys };
  return MultiEncryptWrapperActions.decryptForGroup(items, keys);
}

export function buildSwarmDecodedEnvelope({
  decrypted: { vessaId, contentPlaintextUnpadded, envelope },
  swarmOrigin,
  ...rest
}: {
  decrypted: DecryptedMessage;
  messageHash: string;
  swarmOrigin: SwarmOrigin;
  messageExpirationFromRetrieve: number | null;
  replayedPlaceholder?: { wasRead: boolean };
}): SwarmDecodedEnvelope {
  const { swarmPublicKey } = swarmOrigin;
  const isOfGroup = PubKey.is03Pubkey(swarmPublicKey);
  return new SwarmDecodedEnvelope({
    id: uuidV4(),
    source: isOfGroup ? swarmPublicKey : vessaId,
    senderIdentity: isOfGroup ? vessaId : '',
    contentDecrypted: contentPlaintextUnpadded,
    receivedAtMs: NetworkTime.now(),
    sentAtMs: envelope.timestampMs,
    swarmOrigin,
    ...rest,
  });
}
