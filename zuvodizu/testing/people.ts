import { accountIdOf, idOfKey } from '../crypto/ids';
import { keyPairOfSeed } from '../crypto/keys';

export interface Person {
  seed: Uint8Array;
  publicKey: Uint8Array;
  secretKey: Uint8Array;
  /** The account id. */
  id: string;
  /** The id of the group that has these keys. */
  groupId: string;
}

/** Returns the same keys for the same number. Await `ready` before calling it. */
export function makePerson(number: number): Person {
  const seed = new Uint8Array(32).fill(number);
  const { publicKey, secretKey } = keyPairOfSeed(seed);
  return {
    seed,
    publicKey,
    secretKey,
    id: accountIdOf(publicKey),
    groupId: idOfKey('03', publicKey),
  };
}
