/** Encrypts attachment files for the disk, with a key that never leaves this computer. */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { getFeatureFlag } from '../../util/feature_flags';
import { fromHexToArray } from '../../util/string';
import { callUtilsWorker } from '../../webworker/call_utils_worker';

export async function encryptAttachmentBufferRenderer(
  content: Uint8Array,
): Promise<{ encryptedBufferWithHeader: Uint8Array }> {
  if (getFeatureFlag('disableLocalAttachmentEncryption')) {
    return { encryptedBufferWithHeader: content };
  }
  const key = getLocalKey('encryptAttachmentBuffer');
  const file = await callUtilsWorker('encryptAttachmentBufferNode', key, content);
  if (!file) throw new Error('The attachment could not be encrypted');
  return file;
}

/** Decrypts a file. Returns an empty array if it was not encrypted with our key. */
export async function decryptAttachmentBufferRenderer(file: Uint8Array): Promise<Uint8Array> {
  if (getFeatureFlag('disableLocalAttachmentEncryption')) return file;
  const key = getLocalKey('decryptAttachmentBuffer');
  return callUtilsWorker('decryptAttachmentBufferNode', key, file);
}

function getLocalKey(operation: string): Uint8Array {
  const key = Storage.get<string>(SettingsKey.localAttachmentEncryptionKey);
  if (!key) {
    throw new TypeError(
      `'${operation}' needs a key set in ${SettingsKey.localAttachmentEncryptionKey}`,
    );
  }
  return fromHexToArray(key);
}
