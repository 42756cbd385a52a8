/** Encrypts signed messages (see `letter.ts`) for one account or for the members of a group. */
import sodium from 'libsodium-wrappers-sumo';
import { concat, Reader } from './bytes';
import { idBytes } from './ids';
import { box, boxOpener, derive, dh, openBox, toX25519Public, toX25519Secret } from './keys';
import { type Letter, readLetter, writeLetter } from './letter';

/** The first byte of all encrypted data. It is the version of the format. */
export const FORMAT = Uint8Array.of(1);

export function sealForAccount(
  senderSecretKey: Uint8Array,
  recipientKey: Uint8Array,
  sentTimestampMs: number,
  plaintext: Uint8Array,
): Uint8Array {
  const letter = writeLetter(
    senderSecretKey,
    idBytes('05', recipientKey),
    sentTimestampMs,
    plaintext,
  );
  const ephemeral = sodium.crypto_box_keypair();
  const key = accountKey(dh(ephemeral.privateKey, recipientKey), ephemeral.publicKey, recipientKey);
  return concat(FORMAT, ephemeral.publicKey, box(key, letter));
}

/** Returns a function that decrypts messages to the owner of the key. It throws for all other messages. */
export function accountOpener(ed25519SecretKey: Uint8Array): (envelope: Uint8Array) => Letter {
  const secretKey = toX25519Secret(ed25519SecretKey);
  const publicKey = toX25519Public(ed25519SecretKey.subarray(32));
  const destination = idBytes('05', publicKey);
  return envelope => {
    const reader = openFormat(envelope);
    const ephemeralKey = reader.bytes(32);
    const key = accountKey(dh(secretKey, ephemeralKey), ephemeralKey, publicKey);
    return readLetter(orThrow(openBox(key, reader.rest())), destination);
  };
}

export function sealForGroup(
  senderSecretKey: Uint8Array,
  groupPublicKey: Uint8Array,
  groupKey: Uint8Array,
  sentTimestampMs: number,
  plaintext: Uint8Array,
): Uint8Array {
  const letter = writeLetter(
    senderSecretKey,
    idBytes('03', groupPublicKey),
    sentTimestampMs,
    plaintext,
  );
  return concat(FORMAT, box(derive(groupKey, 'message'), letter));
}

/**
 * Returns a function that decrypts messages to a group. It tries the keys in the given order, so pass the
 * newest first.
 */
export function groupOpener(
  groupPublicKey: Uint8Array,
  groupKeys: Uint8Array[],
): (envelope: Uint8Array) => Letter {
  const openers = groupKeys.map(key => boxOpener(derive(key, 'message')));
  const destination = idBytes('03', groupPublicKey);
  return envelope => {
    const boxed = openFormat(envelope).rest();
    for (const open of openers) {
      const letter = open(boxed);
      if (letter) return readLetter(letter, destination);
    }
    throw new Error('no key opens this message');
  };
}

/** Checks the format byte. Returns a reader for the rest. */
export function openFormat(message: Uint8Array): Reader {
  const reader = new Reader(message);
  if (reader.byte() !== FORMAT[0]) throw new Error('unknown message format');
  return reader;
}

export function orThrow(opened: Uint8Array | null): Uint8Array {
  if (!opened) throw new Error('the key does not open this message');
  return opened;
}

function accountKey(shared: Uint8Array, ephemeralKey: Uint8Array, recipientKey: Uint8Array) {
  return derive(shared, 'one-to-one', ephemeralKey, recipientKey);
}
