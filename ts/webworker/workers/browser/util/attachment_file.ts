/**
 * The form in which attachment files lie on the disk: a libsodium secret stream of one message, which
 * holds the whole content. Existing files depend on it.
 */
import sodium from 'libsodium-wrappers-sumo';
import { concat } from '../../../../../zuvodizu/crypto/bytes';
import { log } from '../../../../util/logger';

/** Null when the content cannot be encrypted, as with a key of a wrong length. */
export function encryptAttachmentBufferNode(key: Uint8Array, content: Uint8Array) {
  try {
    const { state, header } = sodium.crypto_secretstream_xchacha20poly1305_init_push(key);
    const message = sodium.crypto_secretstream_xchacha20poly1305_push(
      state,
      content,
      null,
      sodium.crypto_secretstream_xchacha20poly1305_TAG_FINAL,
    );
    return { encryptedBufferWithHeader: concat(header, message), header };
  } catch (error) {
    log.error('encryptAttachmentBuffer error: ', error);
    return null;
  }
}

/** Empty for whatever is no file of ours: a screen then shows its fallback. */
export function decryptAttachmentBufferNode(key: Uint8Array, file: Uint8Array): Uint8Array {
  try {
    const headerBytes = sodium.crypto_secretstream_xchacha20poly1305_HEADERBYTES;
    const state = sodium.crypto_secretstream_xchacha20poly1305_init_pull(
      file.subarray(0, headerBytes),
      key,
    );
    const pulled = sodium.crypto_secretstream_xchacha20poly1305_pull(
      state,
      file.subarray(headerBytes),
      null,
    );
    if (pulled && pulled.tag === sodium.crypto_secretstream_xchacha20poly1305_TAG_FINAL) {
      return pulled.message;
    }
  } catch (error) {
    log.error('Failed to load the file as an encrypted one', error);
  }
  return new Uint8Array(0);
}
