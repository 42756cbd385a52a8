import { concat, fromHex, toHex } from './bytes';
import { toX25519Public } from './keys';

/** The first byte of an id: 03 for groups, 05 for accounts, 15 and 25 for blinded ids in communities. */
type IdPrefix = '03' | '05' | '15' | '25';

/** Returns the 32-byte key of an id. Throws if the id is invalid or has none of the given prefixes. */
export function keyOfId(id: string, ...prefixes: IdPrefix[]): Uint8Array {
  if (
    typeof id !== 'string' ||
    id.length !== 66 ||
    !prefixes.some(prefix => id.startsWith(prefix))
  ) {
    throw new Error(`not an id that begins with ${prefixes.join(' or ')}`);
  }
  return fromHex(id).subarray(1);
}

export function idOfKey(prefix: IdPrefix, key: Uint8Array): string {
  return prefix + toHex(key);
}

/** Caches the account id of each Ed25519 key. */
const accountIds = new Map<string, string>();
const MOST_ACCOUNT_IDS = 1000;

/**
 * Returns the account id of an Ed25519 key. Cached, since the conversion takes a third of the time for
 * opening a message.
 */
export function accountIdOf(ed25519PublicKey: Uint8Array): string {
  const key = toHex(ed25519PublicKey);
  const known = accountIds.get(key);
  if (known) return known;
  const id = idOfKey('05', toX25519Public(ed25519PublicKey));
  if (accountIds.size === MOST_ACCOUNT_IDS) accountIds.clear();
  accountIds.set(key, id);
  return id;
}

/** Returns the id as bytes, including the prefix. */
export function idBytes(prefix: IdPrefix, key: Uint8Array): Uint8Array {
  return concat(fromHex(prefix), key);
}
