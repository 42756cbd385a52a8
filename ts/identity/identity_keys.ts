import { idBytes } from '../../zuvodizu/crypto/ids';
import { getSodiumRenderer } from '.';

/** Who we are. The field names stand in every database. */
export interface IdentityKeyPair {
  /** our account id: a byte 05, then the X25519 key */
  pubKey: Uint8Array;
  /** the X25519 key */
  privKey: Uint8Array;
  ed25519KeyPair: {
    publicKey: Uint8Array;
    /** 64 bytes: the seed, then the public key */
    privateKey: Uint8Array;
  };
}

/** The seed has 32 bytes; the same one always gives the same account. */
export async function vessaGenerateKeyPair(seed: Uint8Array): Promise<IdentityKeyPair> {
  const sodium = await getSodiumRenderer();
  const { publicKey, privateKey } = sodium.crypto_sign_seed_keypair(seed);
  return {
    pubKey: idBytes('05', sodium.crypto_sign_ed25519_pk_to_curve25519(publicKey)),
    privKey: sodium.crypto_sign_ed25519_sk_to_curve25519(privateKey),
    ed25519KeyPair: { publicKey, privateKey },
  };
}

/** The recovery words hold half a seed; the other half is zeros. */
export function generateKeyPairFromHalfSeed(halfSeed: Uint8Array): Promise<IdentityKeyPair> {
  const seed = new Uint8Array(32);
  seed.set(halfSeed);
  return vessaGenerateKeyPair(seed);
}
