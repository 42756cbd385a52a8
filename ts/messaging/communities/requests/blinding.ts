/** Hides our account id from community servers. On each server we have a different id with its own keys. */
import { concat } from '../../../../zuvodizu/crypto/bytes';
import { getSodiumRenderer } from '../../../identity';
import { endpointRequiresDecoding } from '../../../network/onions/server_request';
import type { LibSodiumWrappers } from '../../../util/sodium_utils';
import { encode, fromUInt8ArrayToBase64, toHex } from '../../../util/string';
import { decryptWithVessaBlindingProtocol } from './blinded_message';
import { getBlindingValues, type KeyPairBytes } from './blinding_values';

/**
 * Everything here except the keys and `blinded` has to be the same as in the request that is sent,
 * because the server checks the signature against what it receives.
 */
interface RequestToSign {
  signingKeys: KeyPairBytes;
  serverPK: Uint8Array;
  nonce: Uint8Array;
  method: string;
  /** The URL path with the query. */
  path: string;
  /** In seconds. */
  timestamp: number;
  /**
   * Selects the signing key and the id in the headers together: a blinded key with the prefix 15,
   * or our Ed25519 key with the prefix 00.
   */
  blinded: boolean;
  body: string | Uint8Array | null | undefined;
}

/**
 * `privKeyBytes` has libsodium's format of 64 bytes: the seed, followed by the public key.
 */
const SEED_BYTES = 32;

export const TolvanBlinding = {
  getOpenGroupHeaders,
  getTolvanSignature,
  getBlindingValues,
  getBlindedPubKey: (
    serverPublicKey: Uint8Array,
    keyPair: KeyPairBytes,
    sodium: LibSodiumWrappers,
  ): string => `15${toHex(getBlindingValues(serverPublicKey, keyPair, sodium).publicKey)}`,
  sha512Multipart,
  decryptWithVessaBlindingProtocol,
};

async function getOpenGroupHeaders(request: RequestToSign): Promise<Record<string, string>> {
  const { signingKeys, serverPK, nonce, method, path, timestamp, blinded, body } = request;
  const sodium = await getSodiumRenderer();
  const values = blinded ? getBlindingValues(serverPK, signingKeys, sodium) : undefined;
  // The order of the parts is fixed, and nothing separates them. With the time 1700000000, the
  // text part of a GET starts with `1700000000GET/`.
  const toSign = concat(
    serverPK,
    nonce,
    new Uint8Array(encode(`${timestamp}${method}${endpointRequiresDecoding(path)}`, 'utf8')),
    // The signature includes the hash of the body. An empty string counts as no body, but an empty array does
    // not.
    ...(body ? [sodium.crypto_generichash(64, body, null)] : []),
  );
  const signature = await getTolvanSignature({
    blinded,
    ka: values?.secretKey,
    kA: values?.publicKey,
    toSign,
    signingKeys,
  });
  return {
    'X-TOLVAN-Pubkey': values
      ? `15${toHex(values.publicKey)}`
      : `00${toHex(signingKeys.pubKeyBytes)}`,
    'X-TOLVAN-Timestamp': `${timestamp}`,
    'X-TOLVAN-Nonce': fromUInt8ArrayToBase64(nonce),
    'X-TOLVAN-Signature': fromUInt8ArrayToBase64(signature),
  };
}

/**
 * `ka` and `kA` must be the two halves of one pair from getBlindingValues: `ka` creates the
 * signature, and `kA` goes into the hash that is checked with it.
 */
async function getTolvanSignature(request: {
  blinded: boolean;
  ka?: Uint8Array;
  kA?: Uint8Array;
  toSign: Uint8Array;
  signingKeys: KeyPairBytes;
}): Promise<Uint8Array> {
  const { blinded, ka, kA, toSign, signingKeys } = request;
  const sodium = await getSodiumRenderer();
  return blinded && ka && kA
    ? blindedED25519Signature(toSign, signingKeys, ka, kA, sodium)
    : sodium.crypto_sign_detached(toSign, signingKeys.privKeyBytes);
}

/** Returns a valid Ed25519 signature for the public key `kA`. It is always the same for the same message. */
function blindedED25519Signature(
  message: Uint8Array,
  { privKeyBytes }: KeyPairBytes,
  ka: Uint8Array,
  kA: Uint8Array,
  sodium: LibSodiumWrappers,
): Uint8Array {
  // Reduces the 64 bytes of the hash to a scalar of 32 bytes below the order of the group.
  const hashToScalar = (...parts: Uint8Array[]) =>
    sodium.crypto_core_ed25519_scalar_reduce(sha512Multipart(parts, sodium));
  // As in ordinary Ed25519, the second half of the seed's hash is the secret input for `r`.
  const secret = sha512Multipart([privKeyBytes.subarray(0, SEED_BYTES)], sodium).subarray(32);
  // `r` depends on `kA` and the message, so it differs between servers and between messages. Using
  // one `r` for two different challenges would reveal the private key.
  const r = hashToScalar(secret, kA, message);
  const R = sodium.crypto_scalarmult_ed25519_base_noclamp(r);
  // The same hash as in standard Ed25519, with `kA` as the public key. Any ordinary verification
  // therefore accepts the result.
  const challenge = hashToScalar(R, kA, message);
  const product = sodium.crypto_core_ed25519_scalar_mul(challenge, ka);
  // The second half is r + challenge * ka. Multiplied by the base point, it equals R + challenge *
  // kA, which is what the verification compares.
  return concat(R, sodium.crypto_core_ed25519_scalar_add(r, product));
}

/**
 * The parts are joined before hashing, so the result doesn't depend on where one ends and the next
 * begins.
 */
function sha512Multipart(parts: Uint8Array[], sodium: LibSodiumWrappers): Uint8Array {
  return sodium.crypto_hash_sha512(concat(...parts));
}
