/**
 * Checks that a request is signed by the account or group that owns the messages, or by a member of the
 * group.
 */
import { fromHex } from '../../zuvodizu/crypto/bytes';
import { verifyMemberRequest } from '../../zuvodizu/crypto/credentials';
import { accountIdOf } from '../../zuvodizu/crypto/ids';
import { verifyDetached } from '../../zuvodizu/crypto/keys';

export interface SignedParams {
  pubkey: string;
  signature?: string;
  /** The account's Ed25519 key, which verifies the signature. The account id only contains the X25519 key. */
  pubkey_ed25519?: string;
  /** Set only if a member of a group signs the request, like `member_signature`. */
  member_key?: string;
  member_signature?: string;
  namespace?: number | 'all';
}

export function isAuthorised(
  method: string,
  params: SignedParams,
  signedText: Uint8Array,
  isRevoked: (token: string) => boolean,
): boolean {
  const { pubkey, signature, member_key, member_signature, namespace } = params;
  if (!signature) return false;
  if (pubkey.startsWith('03') && member_key !== undefined) {
    return verifyMemberRequest({
      groupId: pubkey,
      method,
      namespace: namespace === 'all' ? undefined : namespace,
      member_key,
      member_signature: member_signature ?? '',
      signature,
      signedText,
      isRevoked,
    });
  }
  const key = findOwnerKey(params);
  return key !== null && verifyDetached(Buffer.from(signature, 'base64'), signedText, key);
}

function findOwnerKey({ pubkey, pubkey_ed25519 }: SignedParams): Uint8Array | null {
  if (pubkey.startsWith('03')) return fromHex(pubkey).subarray(1);
  if (!pubkey_ed25519) return null;
  try {
    const key = fromHex(pubkey_ed25519);
    return accountIdOf(key) === pubkey ? key : null;
  } catch {
    return null;
  }
}
