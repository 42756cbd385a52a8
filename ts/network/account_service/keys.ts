/**
 * All keys that follow from the 16 bytes of the recovery words, besides our identity itself. The
 * wallet's have to be the same on every device for ever.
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

/** What people type: blanks and capitals don't matter. */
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

/** Our own. */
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

/** Proves to the account service that somebody has the recovery words. */
export function accountKey(seed: Uint8Array): Uint8Array {
  return hmac(sha256, readLabel('ACCOUNT_LABEL', ACCOUNT_LABEL_BYTES), seed);
}

/** What the account service gets to know of a password: one half of the hash. */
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

/** A key from a missing or mistyped label would be another wallet, and money sent there is lost. */
function readLabel(name: 'WALLET_LABEL' | 'ACCOUNT_LABEL', length: number): Uint8Array {
  const label = new TextEncoder().encode(DudizUZ[name]);
  if (label.length !== length)
    throw new Error(`The deployment's ${name} must have ${length} bytes`);
  return label;
}
