import { concat, fromHex, toHex } from './bytes';
import { toX25519Public } from './keys';

/** The byte before the key in an id: accounts, groups, and members as communities know them. */
type IdPrefix = '03' | '05' | '15' | '25';

/** The 32-byte key in an id of one of the given kinds; throws for any other text. */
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

/** Ed25519 keys in hex, with their account ids. */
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

/** The whole id as bytes, the prefix included. */
export function idBytes(prefix: IdPrefix, key: Uint8Array): Uint8Array {
  return concat(fromHex(prefix), key);
}
