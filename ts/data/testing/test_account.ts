/** Creates test accounts with real keys. The same number always creates the same account. */

import { idBytes } from '../../../zuvodizu/crypto/ids';
import {
  keyPairOfSeed,
  ready,
  toX25519Public,
  toX25519Secret,
} from '../../../zuvodizu/crypto/keys';
import { toHex } from '../../util/string';
import { SettingsKey } from '../settings_key';
import { Storage, setLocalPubKey } from '../storage';

export async function makeTestAccount(number = 1) {
  await ready;
  const { publicKey, secretKey } = keyPairOfSeed(new Uint8Array(32).fill(number));
  const pubKey = idBytes('05', toX25519Public(publicKey));
  return {
    accountId: toHex(pubKey),
    identityKey: {
      pubKey,
      privKey: toX25519Secret(secretKey),
      ed25519KeyPair: { publicKey, privateKey: secretKey },
    },
  };
}

/** Creates a test account and stores it as our own, which most operations on conversations need. */
export async function saveTestAccount(number?: number) {
  const account = await makeTestAccount(number);
  await Storage.put(SettingsKey.identityKey, account.identityKey);
  await setLocalPubKey(account.accountId);
  return account;
}
