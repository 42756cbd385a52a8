/*
 * Calls the worker's jobs through `callUtilsWorker` and checks their results against independent
 * cryptography: Node.js plays the receiving end of an onion request, and libsodium makes the keys
 * and some signatures. The two `beforeAll` hooks come first, because calls need the installed
 * workers and the signature test uses `sodium` synchronously. Besides the good cases, the tests
 * pin down how failures look to a caller: null with a log line, an empty array, an index that is
 * left out, or a rejection.
 */
import {
  createCipheriv,
  createDecipheriv,
  createHmac,
  createPublicKey,
  diffieHellman,
  generateKeyPairSync,
  randomBytes,
} from 'node:crypto';
import sodium from 'libsodium-wrappers-sumo';
import { beforeAll, expect, test } from 'vitest';
import { signWithX25519 } from '../../../../../zuvodizu/crypto/xed25519';
import { setLogAtLevel } from '../../../../util/logger';
import { toHex } from '../../../../util/string';
import { callUtilsWorker } from '../../../call_utils_worker';
import { installNodeWorkers } from '../../../testing/node_workers';

beforeAll(installNodeWorkers);
beforeAll(() => sodium.ready);

const text = (value: string) => new TextEncoder().encode(value);
const toBase64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64');

/** A node on an onion path. It uses the cryptography of Node.js, so that it does not repeat our mistakes. */
class Node {
  private readonly keys = generateKeyPairSync('x25519');
  readonly publicKey = Buffer.from(this.keys.publicKey.export({ format: 'jwk' }).x!, 'base64url');

  /**
   * Does the receiver's half of the key agreement: its private key and the sender's ephemeral
   * public key give the same shared secret that the sender computed. The secret is the message of
   * the HMAC and the fixed text is its key; swapping them would give another key. Node.js takes a
   * raw X25519 key as a JWK, hence the base64url text.
   */
  deriveKey(ephemeralKey: Uint8Array): Buffer {
    const x = Buffer.from(ephemeralKey).toString('base64url');
    const publicKey = createPublicKey({
      key: { kty: 'OKP', crv: 'X25519', x },
      format: 'jwk',
    });
    const shared = diffieHellman({ privateKey: this.keys.privateKey, publicKey });
    return createHmac('sha256', 'JXWP').update(shared).digest();
  }
}

test('only the addressed node can decrypt its layer of an onion request, and only the sender can decrypt the response', async () => {
  const node = new Node();
  const layer = await callUtilsWorker(
    'encryptForPubkey',
    toHex(node.publicKey),
    text('store this'),
  );
  if (!layer) throw new Error('nothing was sealed');

  const key = node.deriveKey(layer.ephemeralKey);
  expect(Buffer.from(layer.symmetricKey)).toEqual(key);
  // The layout is a nonce of 12 bytes, the encrypted text, then a tag of 16 bytes. For the 10
  // bytes of "store this" that makes 38 bytes, of which `subarray(12, -16)` takes the middle 10.
  const sealed = Buffer.from(layer.ciphertext);
  const decipher = createDecipheriv('aes-256-gcm', key, sealed.subarray(0, 12));
  decipher.setAuthTag(sealed.subarray(-16));
  const opened =
    decipher.update(sealed.subarray(12, -16), undefined, 'utf8') + decipher.final('utf8');
  expect(opened).toBe('store this');

  const nonce = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, nonce);
  const encrypted = Buffer.concat([cipher.update('stored'), cipher.final()]);
  const answer = new Uint8Array(Buffer.concat([nonce, encrypted, cipher.getAuthTag()]));
  expect(await callUtilsWorker('DecryptAESGCM', layer.symmetricKey, answer)).toEqual(
    text('stored'),
  );

  // The answer has 34 bytes: the nonce at 0 to 11, "stored" at 12 to 17 and the tag at 18 to 33.
  // Index 20 therefore damages the tag, and decryption must reject instead of returning text.
  answer[20] ^= 1;
  await expect(callUtilsWorker('DecryptAESGCM', layer.symmetricKey, answer)).rejects.toThrow();

  const lines: string[] = [];
  setLogAtLevel((_level, ...args) => lines.push(args.join(' ')));
  // "ab" is one byte of hex, too short for an X25519 key. The caller gets null, and the reason
  // appears only in the log.
  expect(await callUtilsWorker('encryptForPubkey', 'ab', text('to nobody'))).toBeNull();
  expect(lines).toEqual([expect.stringContaining('encryptForPubkey got an error: ')]);
});

test('returns the indexes of messages with valid signatures, but not of forged copies with the same text', async () => {
  const account = sodium.crypto_box_keypair();
  const blinded = sodium.crypto_sign_keypair();
  const data = text('the same words');
  const row = (sender: string, signature: Uint8Array) => ({
    sender,
    base64EncodedData: toBase64(data),
    base64EncodedSignature: toBase64(signature),
  });
  const byAccount = signWithX25519(account.privateKey, data);
  const byBlinded = sodium.crypto_sign_detached(data, blinded.privateKey);
  // Rows 0 and 3 pair a signature with the wrong sender, row 4 has no sender, and row 6 has a
  // signature of 63 bytes. A bad row must only be left out of the result; it must not make the
  // whole call fail.
  const rows = [
    row(`05${toHex(sodium.randombytes_buf(32))}`, byAccount),
    row(`05${toHex(account.publicKey)}`, byAccount),
    row(`15${toHex(blinded.publicKey)}`, byBlinded),
    row(`05${toHex(account.publicKey)}`, byBlinded),
    { ...row(`25${toHex(blinded.publicKey)}`, byBlinded), sender: null as unknown as string },
    row(`25${toHex(blinded.publicKey)}`, byBlinded),
    row(`25${toHex(blinded.publicKey)}`, byBlinded.subarray(1)),
  ];
  expect(await callUtilsWorker('verifyAllSignatures', rows)).toEqual([1, 2, 5]);
});

test('decrypts an attachment file only with its key', async () => {
  const [key, otherKey] = [randomBytes(32), randomBytes(32)];
  for (const content of [text(''), text('a picture')]) {
    const file = await callUtilsWorker('encryptAttachmentBufferNode', key, content);
    if (!file) throw new Error('nothing was encrypted');
    const { encryptedBufferWithHeader: bytes } = file;
    // The overhead does not depend on the content: an empty file becomes 41 bytes, and the 9 bytes
    // of "a picture" become 50.
    expect(bytes.length).toBe(content.length + 41);
    const decrypt = (fileKey: Uint8Array, fileBytes: Uint8Array) =>
      callUtilsWorker('decryptAttachmentBufferNode', fileKey, fileBytes);
    expect(await decrypt(key, bytes)).toEqual(content);
    // Covers a file that is cut off, one that is shifted by a byte, and one that was not
    // encrypted. Each resolves to an empty array, which is also the correct result for the empty
    // content, so only "a picture" tells success from failure.
    for (const unreadable of [bytes.subarray(0, 10), bytes.subarray(1), text('never encrypted')]) {
      expect(await decrypt(key, unreadable)).toHaveLength(0);
    }
    expect(await decrypt(otherKey, bytes)).toHaveLength(0);
  }
  expect(await callUtilsWorker('encryptAttachmentBufferNode', key.subarray(1), key)).toBeNull();
});

test('throws an error with the name of the job if the job is unknown', async () => {
  // The cast gets past the typed job names. `toString` is a deliberate choice: each plain object
  // inherits it, so a lookup that accepts inherited properties would find a function here.
  const call = callUtilsWorker as (name: string) => Promise<unknown>;
  await expect(call('toString')).rejects.toThrow('did not find function toString');
});
