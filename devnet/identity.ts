/** The keys of a node or server. All of them are derived from the network's secret seed. */
import sodium from 'libsodium-wrappers-sumo';
import { toHex } from '../zuvodizu/crypto/bytes';
import { derive, keyPairOfSeed, toX25519Public, toX25519Secret } from '../zuvodizu/crypto/keys';

export interface Identity {
  /** both public keys in hex */
  ed25519: string;
  x25519: string;
  x25519Secret: Uint8Array;
  sign(text: string): string;
}

export function makeIdentity(networkSeed: Uint8Array, name: string): Identity {
  const { publicKey, secretKey } = keyPairOfSeed(derive(networkSeed, 'devnet', name));
  return {
    ed25519: toHex(publicKey),
    x25519: toHex(toX25519Public(publicKey)),
    x25519Secret: toX25519Secret(secretKey),
    sign: text => Buffer.from(sodium.crypto_sign_detached(text, secretKey)).toString('base64'),
  };
}
