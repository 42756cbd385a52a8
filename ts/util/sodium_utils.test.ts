/*
 * Checks that blinding fits both halves of a key pair, and that two members therefore reach one
 * shared key. Fixed seeds give the members their key pairs, and both are blinded by the same
 * factor. Each side then combines its own secret key with the blinded id of the other.
 */
import sodium from 'libsodium-wrappers-sumo';
import { expect, test } from 'vitest';
import {
  combineKeys,
  generateBlindingFactor,
  generatePrivateKeyScalar,
  sharedBlindedEncryptionKey,
} from './sodium_utils';

test('two members of a community compute the same key for their direct messages from their blinded ids', async () => {
  await sodium.ready;
  const factor = generateBlindingFactor('c3'.repeat(32), sodium);
  const [alice, bob] = [1, 2].map(seed => {
    const { publicKey, privateKey } = sodium.crypto_sign_seed_keypair(
      new Uint8Array(32).fill(seed),
    );
    const scalar = generatePrivateKeyScalar(privateKey, sodium);
    const blinded = combineKeys(factor, publicKey, sodium);
    // Blinding the private scalar and blinding the public key must give the same id.
    const ownPoint = sodium.crypto_scalarmult_ed25519_base_noclamp(scalar);
    expect(combineKeys(factor, ownPoint, sodium)).toEqual(blinded);
    return { privateKey, blinded };
  });
  // Alice stays the sender in both calls, because the order of the two ids enters the hash.
  const makeKey = (our: typeof alice, other: typeof alice) =>
    sharedBlindedEncryptionKey(our.privateKey, other.blinded, alice.blinded, bob.blinded, sodium);

  expect(makeKey(alice, bob)).toEqual(makeKey(bob, alice));
});
