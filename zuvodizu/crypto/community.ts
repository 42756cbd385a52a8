/**
 * Messages on community servers: posts, which are only padded to hide their length, and direct messages
 * between people who know each other's blinded keys. Never change the layout of direct messages, because
 * other clients use it, too.
 */
import sodium from 'libsodium-wrappers-sumo';
import { concat } from './bytes';
import { pad, publicKeyOf, toX25519Secret, unpad } from './keys';

const PADDING_STEP = 256;
const INBOX_VERSION = Uint8Array.of(0);

export function padPost(plaintext: Uint8Array): Uint8Array {
  return pad(plaintext, PADDING_STEP);
}

export function unpadPost(post: Uint8Array): Uint8Array {
  return unpad(post, PADDING_STEP);
}

export function sealForInbox(
  senderSecretKey: Uint8Array,
  serverKey: Uint8Array,
  recipientBlindedKey: Uint8Array,
  plaintext: Uint8Array,
): Uint8Array {
  const factor = sodium.crypto_core_ed25519_scalar_reduce(
    sodium.crypto_generichash(64, serverKey, null),
  );
  const senderKey = publicKeyOf(senderSecretKey);
  const ourBlindedKey = sodium.crypto_scalarmult_ed25519_noclamp(factor, senderKey);
  const shared = sodium.crypto_scalarmult_ed25519_noclamp(
    toX25519Secret(senderSecretKey),
    recipientBlindedKey,
  );
  const key = sodium.crypto_generichash(
    32,
    concat(shared, ourBlindedKey, recipientBlindedKey),
    null,
  );
  const nonce = sodium.randombytes_buf(24);
  const ciphertext = sodium.crypto_aead_xchacha20poly1305_ietf_encrypt(
    concat(padPost(plaintext), senderKey),
    null,
    null,
    nonce,
    key,
  );
  return concat(INBOX_VERSION, ciphertext, nonce);
}
