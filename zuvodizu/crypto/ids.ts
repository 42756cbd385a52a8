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

/** The account id that belongs to an Ed25519 key. */
export function accountIdOf(ed25519PublicKey: Uint8Array): string {
  return idOfKey('05', toX25519Public(ed25519PublicKey));
}

/** The whole id as bytes, the prefix included. */
export function idBytes(prefix: IdPrefix, key: Uint8Array): Uint8Array {
  return concat(fromHex(prefix), key);
}
