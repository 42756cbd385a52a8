import sodium from 'libsodium-wrappers-sumo';
import { toHex } from '../zuvodizu/crypto/bytes';
import { accountIdOf, idOfKey } from '../zuvodizu/crypto/ids';
import { ready } from '../zuvodizu/crypto/keys';
import { MultiEncryptWrapperNode } from '../zuvodizu/crypto/multi_encrypt';
import { measureSync } from './measure';
import type { Row } from './row';

const ENVELOPES = 1000;
const ROUNDS = 5;
const TEXT = new Uint8Array(300).fill(7);
const LETTER_BYTES = 32 + 6 + 64 + 512;

interface SigningKeys {
  publicKey: Uint8Array;
  privateKey: Uint8Array;
}

/**
 * Measures opening envelopes (decrypting messages and checking their signatures), compared with only the
 * necessary libsodium calls.
 */
export async function benchEnvelopes(): Promise<Row[]> {
  await ready;
  const sender = sodium.crypto_sign_keypair();
  const recipient = sodium.crypto_sign_keypair();
  const group = sodium.crypto_sign_keypair();
  const groupKey = sodium.randombytes_buf(32);
  const letter = {
    plaintext: TEXT,
    sentTimestampMs: 1.8e12,
    senderEd25519Seed: sender.privateKey.subarray(0, 32),
  };
  const recipientPubkey = accountIdOf(recipient.publicKey);
  const groupId = idOfKey('03', group.publicKey);
  const toAccount = MultiEncryptWrapperNode.encryptFor1o1(repeat({ ...letter, recipientPubkey }));
  const toGroup = MultiEncryptWrapperNode.encryptForGroup(
    repeat({ ...letter, groupEd25519Pubkey: groupId, groupEncKey: toHex(groupKey) }),
  );
  const ed25519PrivateKeyHex = toHex(recipient.privateKey.subarray(0, 32));
  return [
    compare(
      `${ENVELOPES} one-to-one envelopes opened`,
      () =>
        checkAll(
          MultiEncryptWrapperNode.decryptFor1o1(incoming(toAccount), { ed25519PrivateKeyHex }),
        ),
      bareCalls(sender, true),
    ),
    compare(
      `${ENVELOPES} group envelopes opened`,
      () =>
        checkAll(
          MultiEncryptWrapperNode.decryptForGroup(incoming(toGroup), {
            ed25519GroupPubkeyHex: groupId,
            groupEncKeys: [groupKey],
          }),
        ),
      bareCalls(sender, false),
    ),
  ];
}

/**
 * Returns the baseline: a function that makes only the necessary libsodium calls. One-to-one envelopes also
 * need a key agreement.
 */
function bareCalls(sender: SigningKeys, agreesOnKey: boolean): () => void {
  const ours = sodium.crypto_box_keypair();
  const theirs = sodium.crypto_box_keypair();
  const nonce = new Uint8Array(24);
  const key = new Uint8Array(32);
  const letter = new Uint8Array(LETTER_BYTES);
  const boxed = sodium.crypto_aead_xchacha20poly1305_ietf_encrypt(letter, null, null, nonce, key);
  const signature = sodium.crypto_sign_detached(TEXT, sender.privateKey);
  return () => {
    for (let i = 0; i < ENVELOPES; i++) {
      if (agreesOnKey) {
        const shared = sodium.crypto_scalarmult(ours.privateKey, theirs.publicKey);
        sodium.crypto_generichash(32, theirs.publicKey, shared);
        sodium.crypto_generichash(32, ours.publicKey, shared);
      }
      sodium.crypto_aead_xchacha20poly1305_ietf_decrypt(null, boxed, null, nonce, key);
      sodium.crypto_sign_verify_detached(signature, TEXT, sender.publicKey);
      sodium.crypto_sign_ed25519_pk_to_curve25519(sender.publicKey);
    }
  };
}

/**
 * Compares the library's fastest round with that of the bare libsodium calls. Alternates between the two, so
 * that other work of the machine slows down both.
 */
function compare(what: string, ours: () => void, bare: () => void): Row {
  const times = { ours: Number.POSITIVE_INFINITY, bare: Number.POSITIVE_INFINITY };
  for (let round = 0; round < ROUNDS; round++) {
    times.ours = Math.min(times.ours, measureSync(ours));
    times.bare = Math.min(times.bare, measureSync(bare));
  }
  return {
    what,
    ours: `${times.ours.toFixed(0)} ms`,
    beside: `bare libsodium calls: ${times.bare.toFixed(0)} ms`,
    ratio: times.ours / times.bare,
    aim: 1.5,
  };
}

/**
 * Throws if an envelope was not opened. The library skips envelopes that it can't decrypt, which would make
 * it look faster.
 */
function checkAll(opened: unknown[]): void {
  if (opened.length !== ENVELOPES) {
    throw new Error(`only ${opened.length} of ${ENVELOPES} envelopes opened`);
  }
}

function repeat<T>(item: T): T[] {
  return Array.from({ length: ENVELOPES }, () => item);
}

function incoming({ encryptedData }: { encryptedData: Uint8Array[] }) {
  return encryptedData.map((envelopePayload, i) => ({ envelopePayload, messageHash: String(i) }));
}
