/**
 * Measures how long it takes to encrypt and decrypt onion layers. For comparison, also measures only the
 * cryptographic functions that this needs.
 */
import sodium from 'libsodium-wrappers-sumo';
import { toHex } from '../ts/util/string';
import { DecryptAESGCM, encryptForPubkey } from '../ts/webworker/workers/browser/util/onion_layer';
import type { Row } from './row';

const LAYERS = 1000;
const PAYLOAD_BYTES = 4000;
/**
 * Each side runs this many rounds, and its fastest round counts.
 */
const ROUNDS = 7;

type Bytes = Uint8Array<ArrayBuffer>;

/**
 * Seals one layer up front, because the open comparison needs a key and a ciphertext that belong
 * together. Its calls then all open that same layer.
 */
export async function benchOnionLayers(): Promise<Row[]> {
  await sodium.ready;
  const payload = crypto.getRandomValues(new Uint8Array(PAYLOAD_BYTES));
  const { publicKey } = sodium.crypto_box_keypair();
  const recipient = toHex(publicKey);
  const sealed = await encryptForPubkey(recipient, payload);
  // `encryptForPubkey` can return nothing. Stopping here keeps the benchmark from timing calls
  // that do no work.
  if (!sealed) throw new Error('the layer was not encrypted');
  const { symmetricKey, ciphertext } = sealed;
  return [
    await compare(
      'seal',
      () => encryptForPubkey(recipient, payload),
      () => sealBare(publicKey, payload),
    ),
    await compare(
      'open',
      () => DecryptAESGCM(symmetricKey, ciphertext),
      () => openBare(symmetricKey, ciphertext),
    ),
  ];
}

/**
 * Key agreement, HMAC and AES-GCM with a new key pair for each call, so generating the pair is
 * part of the time. The public key and the nonce are dropped, so the result can't be opened again.
 */
async function sealBare(publicKey: Uint8Array, payload: Bytes): Promise<unknown> {
  const shared = sodium.crypto_scalarmult(sodium.crypto_box_keypair().privateKey, publicKey);
  // The payload's first 32 bytes merely give the HMAC something to hash. Its output is 32 bytes
  // long, which makes the imported key an AES-256 key.
  const key = sodium.crypto_auth_hmacsha256(payload.subarray(0, 32), shared) as Bytes;
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const aesKey = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt']);
  return crypto.subtle.encrypt({ name: 'AES-GCM', iv }, aesKey, payload);
}

async function openBare(key: Bytes, ciphertext: Bytes): Promise<unknown> {
  const aesKey = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['decrypt']);
  // The layer starts with the 12-byte nonce, and the rest is the encrypted text with its tag.
  // AES-GCM checks the tag, so a wrong split rejects here and yields no time.
  const iv = ciphertext.subarray(0, 12);
  return crypto.subtle.decrypt({ name: 'AES-GCM', iv }, aesKey, ciphertext.subarray(12));
}

async function compare(
  verb: string,
  ours: () => Promise<unknown>,
  bare: () => Promise<unknown>,
): Promise<Row> {
  // Alternate between our code and the bare cryptography, so that other work of the machine slows down both.
  let [oursMs, bareMs] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let round = 0; round < ROUNDS; round++) {
    // Other work can only lengthen a round, so the minimum comes closest to the real cost.
    // Starting from infinity lets the first round replace it.
    oursMs = Math.min(oursMs, await measure(ours));
    bareMs = Math.min(bareMs, await measure(bare));
  }
  return {
    what: `${verb} ${LAYERS} onion layers of ${PAYLOAD_BYTES} bytes`,
    ours: `${oursMs.toFixed()} ms`,
    beside: `${bareMs.toFixed()} ms (the bare calls)`,
    ratio: oursMs / bareMs,
    aim: 1.5,
  };
}

/** Calls `run` once for each layer, and returns the total time. */
async function measure(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  for (let i = 0; i < LAYERS; i++) {
    // Waits for each call before the next, so that the total is the sum of single calls and not of
    // overlapping ones.
    await run();
  }
  return performance.now() - start;
}
