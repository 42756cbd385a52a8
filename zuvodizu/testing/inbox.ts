/**
 * Opens direct messages of communities by the documented format, as other clients do. So tests notice if our
 * messages have a different format.
 */
import sodium from 'libsodium-wrappers-sumo';
import { concat } from '../crypto/bytes';
import { toX25519Secret } from '../crypto/keys';
import type { Person } from './people';

export function blindedKeyOf(person: Person, serverKey: Uint8Array): Uint8Array {
  return blind(person.publicKey, serverKey);
}

/**
 * Decrypts a direct message in a community. Throws if the member with this blinded key has not written it.
 */
export function readInboxMessage(
  message: Uint8Array,
  recipient: Person,
  senderBlindedKey: Uint8Array,
  serverKey: Uint8Array,
): Uint8Array {
  const shared = sodium.crypto_scalarmult_ed25519_noclamp(
    toX25519Secret(recipient.secretKey),
    senderBlindedKey,
  );
  const key = sodium.crypto_generichash(
    32,
    concat(shared, senderBlindedKey, blindedKeyOf(recipient, serverKey)),
    null,
  );
  const plaintext = sodium.crypto_aead_xchacha20poly1305_ietf_decrypt(
    null,
    message.subarray(1, -24),
    null,
    message.subarray(-24),
    key,
  );
  const isFromSender = sodium.memcmp(blind(plaintext.slice(-32), serverKey), senderBlindedKey);
  if (message[0] !== 0 || !isFromSender) throw new Error('not a message of this sender');
  return plaintext.slice(0, -32);
}

function blind(ed25519Key: Uint8Array, serverKey: Uint8Array): Uint8Array {
  const hash = sodium.crypto_generichash(64, serverKey, null);
  const factor = sodium.crypto_core_ed25519_scalar_reduce(hash);
  return sodium.crypto_scalarmult_ed25519_noclamp(factor, ed25519Key);
}
