/**
 * Encrypts and signs the config messages of a group. All members have the key for decrypting them, but only
 * admins can sign them.
 */
import { concat } from '../crypto/bytes';
import { openConfig, sealConfig } from '../crypto/config_message';
import { sign, verify } from '../crypto/keys';
import type { GroupKey } from './keys_message';

export type Kind = 'info' | 'members';

const LABEL = 'config';
const SIGNATURE_BYTES = 64;

export function sealSigned(
  groupSecretKey: Uint8Array,
  { key }: GroupKey,
  kind: Kind,
  content: Uint8Array,
): Uint8Array {
  return sealConfig(key, kind, concat(content, sign(groupSecretKey, LABEL, kind, content)));
}

/**
 * Decrypts a message. Returns null if none of the keys decrypts it. `content` is null if no admin has signed
 * the message.
 */
export function openSigned(
  groupPublicKey: Uint8Array,
  keys: GroupKey[],
  kind: Kind,
  message: Uint8Array,
): { key: GroupKey; content: Uint8Array | null } | null {
  for (const key of keys) {
    const signed = openConfig(key.key, kind, message);
    if (signed) {
      const content = signed.subarray(0, -SIGNATURE_BYTES);
      const signature = signed.subarray(-SIGNATURE_BYTES);
      const isSigned = verify(signature, groupPublicKey, LABEL, kind, content);
      return { key, content: isSigned ? content : null };
    }
  }
  return null;
}
