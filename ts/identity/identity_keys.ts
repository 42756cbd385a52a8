import { idBytes } from '../../zuvodizu/crypto/ids';
import { getSodiumRenderer } from '.';

/** The keys of our account. They are stored with these field names. */
export interface IdentityKeyPair {
  /** Our account id: the byte 05 and the X25519 public key. */
  pubKey: Uint8Array;
  /** The X25519 secret key. */
  privKey: Uint8Array;
  ed25519KeyPair: {
    publicKey: Uint8Array;
    /** 64 bytes: the seed and the public key. */
    privateKey: Uint8Array;
  };
}

/** Derives the keys from a seed of 32 bytes. */
export async function vessaGenerateKeyPair(seed: Uint8Array): Promise<IdentityKeyPair> {
  const sodium = await getSodiumRenderer();
  const { publicKey, privateKey } = sodium.crypto_sign_seed_keypair(seed);
  return {
    pubKey: idBytes('05', sodium.crypto_sign_ed25519_pk_to_curve25519(publicKey)),
    privKey: sodium.crypto_sign_ed25519_sk_to_curve25519(privateKey),
    ed25519KeyPair: { publicKey, privateKey },
  };
}

/** Derives the keys from the 16 bytes that the recovery words encode. The other half of the seed is zeros. */
export function generateKeyPairFromHalfSeed(halfSeed: Uint8Array): Promise<IdentityKeyPair> {
  const seed = new Uint8Array(32);
  seed.set(halfSeed);
  return vessaGenerateKeyPair(seed);
}
