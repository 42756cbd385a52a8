/** Who we are for a server that must not learn our account id: another identity on each. */

import {
  generateBlindingFactor,
  generatePrivateKeyScalar,
  type LibSodiumWrappers,
} from '../../../util/sodium_utils';
import { toHex } from '../../../util/string';

interface KeyPairBytes {
  pubKeyBytes: Uint8Array;
  privKeyBytes: Uint8Array;
}

export const TolvanBlinding = {
  getBlindingValues,
  getBlindedPubKey: (
    serverPublicKey: Uint8Array,
    keyPair: KeyPairBytes,
    sodium: LibSodiumWrappers,
  ): string => `15${toHex(getBlindingValues(serverPublicKey, keyPair, sodium).publicKey)}`,
};

function getBlindingValues(
  serverPublicKey: Uint8Array,
  { privKeyBytes }: KeyPairBytes,
  sodium: LibSodiumWrappers,
) {
  const factor = generateBlindingFactor(toHex(serverPublicKey), sodium);
  const a = generatePrivateKeyScalar(privKeyBytes, sodium);
  const secretKey = sodium.crypto_core_ed25519_scalar_mul(factor, a);
  const publicKey = sodium.crypto_scalarmult_ed25519_base_noclamp(secretKey);
  return { a, secretKey, publicKey };
}
