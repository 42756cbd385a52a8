/**
 * Derives the keys of the wallet and of the account service from the 16 bytes of the recovery words. Never
 * change how the wallet's key is derived: users would lose access to their money.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js';
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { keccak_256 } from '@noble/hashes/sha3.js';
import { argon2id } from 'hash-wasm';
import { concat } from '../../../zuvodizu/crypto/bytes';
import { getCurrentRecoveryPhrase } from '../../data/storage';
import { generateKeyPairFromHalfSeed } from '../../identity/identity_keys';
import { mnDecode } from '../../identity/mnemonic';
import { fromHexToArray, toHex } from '../../util/string';
import { DudizUZ } from '../network_settings';

const WALLET_LABEL_BYTES = 19;
const ACCOUNT_LABEL_BYTES = 18;
const ACCESS_KEY_BYTES = 32;

/** Removes differences in case and spaces from typed recovery words. */
export function normalizePrivateKey(words: string): string {
  return words.trim().toLowerCase().replace(/\s+/g, ' ');
}

export function seedOfPrivateKey(words: string): Uint8Array | null {
  try {
    return fromHexToArray(mnDecode(normalizePrivateKey(words)));
  } catch {
    return null;
  }
}

/** Returns the 16 bytes that our recovery words stand for, or null if there are no words. */
export function seedBytes(): Uint8Array | null {
  const words = getCurrentRecoveryPhrase();
  return words ? seedOfPrivateKey(words) : null;
}

export async function vessaIdOfSeed(seed: Uint8Array): Promise<string> {
  return toHex((await generateKeyPairFromHalfSeed(seed)).pubKey);
}

export function walletKeyOfSeed(seed: Uint8Array): Uint8Array {
  const label = readLabel('WALLET_LABEL', WALLET_LABEL_BYTES);
  for (let attempt = 0; ; attempt++) {
    const input = attempt === 0 ? seed : concat(seed, Uint8Array.of(attempt));
    const key = hmac(sha256, label, input);
    if (secp256k1.utils.isValidSecretKey(key)) return key;
  }
}

export function walletPrivateKeyHexOfSeed(seed: Uint8Array): string {
  return `0x${toHex(walletKeyOfSeed(seed))}`;
}

export function walletAddressOfSeed(seed: Uint8Array): string {
  const point = secp256k1.getPublicKey(walletKeyOfSeed(seed), false);
  return `0x${toHex(keccak_256(point.subarray(1)).subarray(-20))}`;
}

export function ourWalletAddress(): string | null {
  const seed = seedBytes();
  return seed && walletAddressOfSeed(seed);
}

export function ourWalletPrivateKeyHex(): string | null {
  const seed = seedBytes();
  return seed && walletPrivateKeyHexOfSeed(seed);
}

/** Returns the key that proves to the account service that the user has the recovery words. */
export function accountKey(seed: Uint8Array): Uint8Array {
  return hmac(sha256, readLabel('ACCOUNT_LABEL', ACCOUNT_LABEL_BYTES), seed);
}

/**
 * Returns one half of the password's hash. The account service receives only this half, never the password.
 */
export async function accessKey(password: string, salt: Uint8Array): Promise<Uint8Array> {
  const hash = await argon2id({
    password,
    salt,
    iterations: 2,
    memorySize: 19 * 1024,
    parallelism: 1,
    hashLength: 2 * ACCESS_KEY_BYTES,
    outputType: 'binary',
  });
  return hash.subarray(ACCESS_KEY_BYTES);
}

/**
 * Throws if the label has a wrong length. Keys are computed from the label, so with a wrong one the user
 * would see another, empty wallet.
 */
function readLabel(name: 'WALLET_LABEL' | 'ACCOUNT_LABEL', length: number): Uint8Array {
  const label = new TextEncoder().encode(DudizUZ[name]);
  if (label.length !== length)
    throw new Error(`The deployment's ${name} must have ${length} bytes`);
  return label;
}
