/**
 * The encryption of attachment files on the disk: a libsodium secret stream with the whole content as one
 * message. Existing files depend on this format.
 */
import sodium from 'libsodium-wrappers-sumo';
import { concat } from '../../../../../zuvodizu/crypto/bytes';
import { log } from '../../../../util/logger';

/** Encrypts a file. Returns null if that fails, for example because the key has the wrong length. */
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

/** Decrypts a file. Returns an empty array if that fails, so that screens show a placeholder. */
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
