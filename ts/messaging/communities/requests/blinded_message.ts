/**
 * Decrypts direct messages between members of a community server. They consist of a version byte, the
 * ciphertext and a nonce of 24 bytes. The decrypted text is followed by the sender's real public key.
 */
import { areEqual } from '../../../../zuvodizu/crypto/bytes';
import { getSodiumRenderer } from '../../../identity';
import { PubKey } from '../../../shared/pub_key';
import {
  combineKeys,
  generateBlindingFactor,
  sharedBlindedEncryptionKey,
  toX25519,
} from '../../../util/sodium_utils';
import { fromHexToArray, toHex } from '../../../util/string';
import { getBlindingValues, type KeyPairBytes } from './blinding_values';

const VERSION = 0;
const NONCE_BYTES = 24;
const KEY_BYTES = 32;

/**
 * Decrypts a direct message that we have sent or received. `otherBlindedId` is the id of the other person.
 * `serverPublicKey` is in hex.
 */
export async function decryptWithVessaBlindingProtocol(
  data: Uint8Array,
  isOutgoing: boolean,
  otherBlindedId: string,
  serverPublicKey: string,
  ourKeys: KeyPairBytes,
): Promise<{ plainText: Uint8Array; senderUnblinded: string }> {
  if (data.length <= NONCE_BYTES) {
    throw new Error(`data is too short. should be at least 24 but is ${data.length}`);
  }
  const sodium = await getSodiumRenderer();
  const us = getBlindingValues(fromHexToArray(serverPublicKey), ourKeys, sodium).publicKey;
  const other = fromHexToArray(PubKey.removePrefixIfNeeded(otherBlindedId));
  const [from, to] = isOutgoing ? [us, other] : [other, us];
  const key = sharedBlindedEncryptionKey(ourKeys.privKeyBytes, other, from, to, sodium);

  if (data[0] !== VERSION) throw new Error('Decryption failed');
  const opened = sodium.crypto_aead_xchacha20poly1305_ietf_decrypt(
    null,
    data.subarray(1, -NONCE_BYTES),
    null,
    data.subarray(-NONCE_BYTES),
    key,
  );
  if (opened.length <= KEY_BYTES) throw new Error('Decryption failed');

  const senderKey = opened.slice(-KEY_BYTES);
  const factor = generateBlindingFactor(serverPublicKey, sodium);
  if (!areEqual(combineKeys(factor, senderKey, sodium), from)) throw new Error('Invalid Signature');
  return {
    plainText: opened.slice(0, -KEY_BYTES),
    senderUnblinded: `05${toHex(toX25519(senderKey, sodium))}`,
  };
}
