import { PubKey } from './pub_key';

/** The bytes of a group's identifier, its prefix included. */
export function encodeGroupPubKeyFromHex(hex: string | PubKey): Uint8Array {
  return PubKey.cast(hex).toArray();
}
