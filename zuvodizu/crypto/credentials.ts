/**
 * Credentials with which a member uses the group's swarm anonymously. An admin derives a key pair for each
 * member and signs its public key, the token. Nodes see only the token, and reject it after an admin has
 * revoked it.
 */
import sodium from 'libsodium-wrappers-sumo';
import { concat, fromHex, Reader, toBytes, toHex } from './bytes';
import { keyOfId } from './ids';
import { derive, keyPairOfSeed, seedOf, sign, verify, verifyDetached } from './keys';

const LABEL = 'member';
const TRAILER = new Uint8Array(4);
const GROUP_MESSAGES = 11;
/** The namespace in which removed members find out that they were removed. */
const REVOKED_RETRIEVABLE = -11;

/** The fields with which a member proves to a service node that they may access the group's messages. */
export interface MemberSignature {
  member_key: string;
  member_signature: string;
  signature: string;
}

export interface MemberRequest extends MemberSignature {
  /** The id of the group that owns the swarm. It begins with 03. */
  groupId: string;
  method: string;
  /** Only for `retrieve` and `store`. */
  namespace?: number;
  /** The text that the request's signature covers. */
  signedText: Uint8Array | string;
  isRevoked: (memberKey: string) => boolean;
}

export function makeCredentials(groupSecretKey: Uint8Array, memberKey: Uint8Array): Uint8Array {
  const seed = requestSeed(groupSecretKey, memberKey);
  const { publicKey } = keyPairOfSeed(seed);
  return concat(seed, sign(groupSecretKey, LABEL, publicKey), TRAILER);
}

/** Returns the member's token, which admins can revoke and restore. */
export function tokenOf(groupSecretKey: Uint8Array, memberKey: Uint8Array): string {
  return toHex(keyPairOfSeed(requestSeed(groupSecretKey, memberKey)).publicKey);
}

export function areCredentialsValid(groupKey: Uint8Array, credentials: Uint8Array): boolean {
  try {
    const { publicKey, adminSignature } = readCredentials(credentials);
    return verify(adminSignature, groupKey, LABEL, publicKey);
  } catch {
    return false;
  }
}

export function signAsMember(text: Uint8Array, credentials: Uint8Array): MemberSignature {
  const { publicKey, secretKey, adminSignature } = readCredentials(credentials);
  return {
    member_key: toHex(publicKey),
    member_signature: toBase64(adminSignature),
    signature: toBase64(sodium.crypto_sign_detached(text, secretKey)),
  };
}

/**
 * Returns true if a service node should accept a member's request. One check is left to the node: with
 * `expire`, members may only extend the expiry, and only that of configuration messages.
 */
export function verifyMemberRequest(request: MemberRequest): boolean {
  const { method, namespace, member_key: memberKey } = request;
  const isForTheRemoved = method === 'retrieve' && namespace === REVOKED_RETRIEVABLE;
  const isAllowed =
    method === 'retrieve' ||
    method === 'expire' ||
    (method === 'store' && namespace === GROUP_MESSAGES);
  if (!isAllowed) return false;
  try {
    const key = fromHex(memberKey);
    return (
      (isForTheRemoved || !request.isRevoked(toHex(key))) &&
      verify(fromBase64(request.member_signature), keyOfId(request.groupId, '03'), LABEL, key) &&
      verifyDetached(fromBase64(request.signature), toBytes(request.signedText), key)
    );
  } catch {
    return false;
  }
}

function requestSeed(groupSecretKey: Uint8Array, memberKey: Uint8Array): Uint8Array {
  return derive(seedOf(groupSecretKey), LABEL, memberKey);
}

function readCredentials(credentials: Uint8Array) {
  const reader = new Reader(credentials);
  const seed = reader.bytes(32);
  const adminSignature = reader.bytes(64);
  if (reader.rest().length !== TRAILER.length) throw new Error('member credentials have 100 bytes');
  return { ...keyPairOfSeed(seed), adminSignature };
}

function toBase64(bytes: Uint8Array): string {
  return sodium.to_base64(bytes, sodium.base64_variants.ORIGINAL);
}

function fromBase64(text: string): Uint8Array {
  return sodium.from_base64(text, sodium.base64_variants.ORIGINAL);
}
