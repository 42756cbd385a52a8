/*
 * Derives a separate key pair for each server by multiplying our private scalar by a factor that
 * depends on the server's key.
 */
import {
  generateBlindingFactor,
  generatePrivateKeyScalar,
  type LibSodiumWrappers,
} from '../../../util/sodium_utils';
import { toHex } from '../../../util/string';

export interface KeyPairBytes {
  pubKeyBytes: Uint8Array;
  privKeyBytes: Uint8Array;
}

/** Returns our private scalar `a`, and our blinded key pair for the server. */
export function getBlindingValues(
  serverPublicKey: Uint8Array,
  { privKeyBytes }: KeyPairBytes,
  sodium: LibSodiumWrappers,
) {
  const factor = generateBlindingFactor(toHex(serverPublicKey), sodium);
  const a = generatePrivateKeyScalar(privKeyBytes, sodium);
  const secretKey = sodium.crypto_core_ed25519_scalar_mul(factor, a);
  // This equals the factor times our public key, so blinded_message.ts can check a sender without
  // the private key.
  const publicKey = sodium.crypto_scalarmult_ed25519_base_noclamp(secretKey);
  return { a, secretKey, publicKey };
}
