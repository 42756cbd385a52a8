/**
 * The message with which an admin sends the group's encryption keys to members. It is also encrypted for the
 * group's own key, which all admins have. So they can always open the message.
 */
import { blob, compareBytes, concat, int, Reader } from '../crypto/bytes';
import { FORMAT, openFormat, orThrow } from '../crypto/envelopes';
import {
  box,
  derive,
  openBox,
  publicKeyOf,
  seedOf,
  sign,
  toX25519Public,
  verify,
} from '../crypto/keys';
import { openerFromMany, sealForMany } from '../crypto/many_recipients';

const DOMAIN = 'group keys';
const LABEL = 'keys';
const SIGNATURE_BYTES = 64;
/**
 * Each new key of a group has a higher generation. Generations above this one are rejected, because no group
 * changes its key that often.
 */
const LAST_GENERATION = 2 ** 32;

export interface GroupIdentity {
  publicKey: Uint8Array;
  /** Null for members who are no admins. */
  secretKey: Uint8Array | null;
  userSecretKey: Uint8Array;
}

export interface GroupKey {
  generation: number;
  key: Uint8Array;
}

export interface KeysMessage {
  keys: GroupKey[];
  /** The account keys of all members who can open the message. */
  readers: Uint8Array[];
}

export function sealKeys(groupSecretKey: Uint8Array, { keys, readers }: KeysMessage): Uint8Array {
  const unsigned = concat(
    int(keys.length),
    ...keys.flatMap(({ generation, key }) => [int(generation), key]),
    int(readers.length),
    ...readers.toSorted(compareBytes),
  );
  const body = concat(unsigned, sign(groupSecretKey, LABEL, unsigned));
  const bodyKey = derive(seedOf(groupSecretKey), 'body', body);
  const recipients = [...readers, toX25519Public(publicKeyOf(groupSecretKey))];
  const letters = sealForMany(
    groupSecretKey,
    DOMAIN,
    recipients,
    recipients.map(() => bodyKey),
  );
  return concat(FORMAT, blob(letters), box(bodyKey, body));
}

/**
 * Returns a function that decrypts the group's keys in a message. It throws if the message is not for us, or
 * if no admin has signed it.
 */
export function keysOpener(group: GroupIdentity): (message: Uint8Array) => KeysMessage {
  const ourKey = group.secretKey ?? group.userSecretKey;
  const openLetters = openerFromMany(ourKey, DOMAIN, group.publicKey);
  return message => {
    const reader = openFormat(message);
    const bodyKey = openLetters(reader.blob());
    return readBody(orThrow(openBox(bodyKey, reader.rest())), group.publicKey);
  };
}

function readBody(body: Uint8Array, groupKey: Uint8Array): KeysMessage {
  const unsigned = body.subarray(0, -SIGNATURE_BYTES);
  if (!verify(body.subarray(-SIGNATURE_BYTES), groupKey, LABEL, unsigned)) {
    throw new Error('the keys were not signed by the group');
  }
  const reader = new Reader(unsigned);
  const keys = reader.list(() => ({ generation: reader.int(), key: reader.bytes(32) }));
  const readers = reader.list(() => reader.bytes(32));
  reader.end();
  if (keys.some(({ generation }) => generation > LAST_GENERATION)) {
    throw new Error('malformed data: no such generation');
  }
  return { keys, readers };
}
