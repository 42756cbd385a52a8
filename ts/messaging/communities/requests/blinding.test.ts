/*
 * Checks signing, decryption and the matching of ids with real cryptography: libsodium verifies
 * the signatures, and the native wrapper encrypts the direct message that our own code then
 * decrypts. The people come from makePerson, which derives their keys from a small number, so each
 * run uses the same keys. They share one server key, and so their blinded ids can be compared with
 * each other. The tests change one input at a time, such as the server, the sender or a single
 * byte, to see that it is really checked.
 */
import sodium from 'libsodium-wrappers-sumo';
import { beforeAll, expect, test } from 'vitest';
import { concat } from '../../../../zuvodizu/crypto/bytes';
import { MultiEncryptWrapperNode } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { toHex } from '../../../util/string';
import { tryMatchBlindWithStandardKey } from '../blinded_matches';
import { TolvanBlinding } from './blinding';

const SERVER = new Uint8Array(32).fill(9);
/**
 * In base64, these 16 bytes are the nonce header that the first test expects.
 */
const NONCE = new Uint8Array(16).fill(3);
/**
 * In seconds, as in the signed headers. The direct message needs milliseconds, hence the factor of
 * 1000 there.
 */
const TIME = 1_700_000_000;

// The functions of libsodium can't be used until its WebAssembly is loaded, so makePerson may be
// called only inside the tests.
beforeAll(() => sodium.ready);

/**
 * The account id contains the X25519 form of the public key, while the blinded id is derived from
 * the Ed25519 keys.
 */
function makePerson(number: number) {
  const { publicKey, privateKey } = sodium.crypto_sign_seed_keypair(
    new Uint8Array(32).fill(number),
  );
  const keys = { pubKeyBytes: publicKey, privKeyBytes: privateKey };
  return {
    keys,
    accountId: `05${toHex(sodium.crypto_sign_ed25519_pk_to_curve25519(publicKey))}`,
    blindedId: TolvanBlinding.getBlindedPubKey(SERVER, keys, sodium),
  };
}

// The columns are the method, the path, the body, the data expected in the body hash, and the
// signed path where it differs. The last two rows show that `%61` stays escaped in a room path,
// but the emoji of a reaction is signed in decoded form.
test.each([
  ['GET', '/room/a/messages/recent?reactors=5', null, ''],
  ['POST', '/batch', '', ''],
  ['POST', '/batch', '["😀"]', '["😀"]'],
  ['POST', '/room/a/file', new Uint8Array(0), new Uint8Array(0)],
  ['GET', '/room/%61', undefined, ''],
  ['PUT', '/room/a/reaction/7/%F0%9F%98%80', null, '', '/room/a/reaction/7/😀'],
])('getOpenGroupHeaders signs %s %s with the body %j', async (...request) => {
  const [method, path, body, hashed, signedPath = path] = request;
  const { keys, blindedId } = makePerson(1);
  // An empty string stands for no hash at all. The empty array isn't equal to it, so it gets a
  // hash of 64 bytes.
  const hash = hashed === '' ? new Uint8Array(0) : sodium.crypto_generichash(64, hashed, null);
  const signed = concat(SERVER, NONCE, Buffer.from(`${TIME}${method}${signedPath}`), hash);
  for (const [blinded, id] of [
    [true, blindedId],
    [false, `00${toHex(keys.pubKeyBytes)}`],
  ] as const) {
    const headers = await TolvanBlinding.getOpenGroupHeaders({
      signingKeys: keys,
      serverPK: SERVER,
      nonce: NONCE,
      timestamp: TIME,
      method,
      path,
      blinded,
      body,
    });
    // The signature is verified below instead of being compared. The other headers must match
    // exactly, so an additional one would fail the test.
    const { 'X-TOLVAN-Signature': signature, ...others } = headers;
    expect(others).toEqual({
      'X-TOLVAN-Pubkey': id,
      'X-TOLVAN-Timestamp': `${TIME}`,
      'X-TOLVAN-Nonce': 'AwMDAwMDAwMDAwMDAwMDAw==',
    });
    const bytes = Buffer.from(signature, 'base64');
    // Without its prefix of two characters, the id is the Ed25519 key itself. Blinded signatures
    // must therefore pass the ordinary verification too.
    const key = sodium.from_hex(id.slice(2));
    expect(sodium.crypto_sign_verify_detached(bytes, signed, key)).toBe(true);
  }
});

test('decrypts a direct message for both members, and rejects a wrong sender', async () => {
  const [anna, ben, eve] = [1, 2, 3].map(makePerson);
  // The first 32 bytes of a libsodium private key are its seed.
  const [data] = MultiEncryptWrapperNode.encryptForCommunityInbox([
    {
      plaintext: Buffer.from('good evening'),
      sentTimestampMs: TIME * 1000,
      senderEd25519Seed: anna.keys.privKeyBytes.slice(0, 32),
      recipientPubkey: ben.blindedId,
      communityPubkey: toHex(SERVER),
    },
  ]).encryptedData;
  // Reads as Ben unless another person is given.
  const open = (bytes: Uint8Array, isOutgoing: boolean, other: string, { keys } = ben) =>
    TolvanBlinding.decryptWithVessaBlindingProtocol(bytes, isOutgoing, other, toHex(SERVER), keys);

  // `other` is the sender for Ben, but the recipient for Anna. Both must arrive at the same key.
  const asBen = await open(data, false, anna.blindedId);
  const asAnna = await open(data, true, ben.blindedId, anna);
  expect(asAnna).toEqual(asBen);
  expect(asBen.senderUnblinded).toBe(anna.accountId);

  await expect(open(data, false, eve.blindedId)).rejects.toThrow();
  // The changes are, in this order: another version byte, one flipped bit in the ciphertext, and
  // data that is no longer than the nonce.
  await expect(open(data.with(0, 1), false, anna.blindedId)).rejects.toThrow('Decryption failed');
  await expect(open(data.with(5, data[5] ^ 1), false, anna.blindedId)).rejects.toThrow();
  await expect(open(data.slice(0, 24), false, anna.blindedId)).rejects.toThrow('but is 24');
});

test('tryMatchBlindWithStandardKey matches a blinded id only with its own account and server', () => {
  // An account id doesn't contain the sign of the public key, so the function has to try both signs. Both
  // occur among these six people.
  const people = [1, 2, 3, 4, 5, 6].map(makePerson);
  const server = toHex(SERVER);
  for (const { accountId } of people) {
    // Filtering all six people finds missing matches as well as wrong ones.
    const matches = people.filter(({ blindedId }) =>
      tryMatchBlindWithStandardKey(accountId, blindedId, server, sodium),
    );
    expect(matches.map(other => other.accountId)).toEqual([accountId]);
  }
  const [{ accountId, blindedId }] = people;
  const otherServer = toHex(SERVER.map(byte => byte + 1));
  expect(tryMatchBlindWithStandardKey(accountId, blindedId, otherServer, sodium)).toBe(false);
  // These bytes encode a coordinate beyond the field's prime, so they are no valid point. The
  // function has to return false instead of throwing.
  const noPoint = `15${'ff'.repeat(32)}`;
  expect(tryMatchBlindWithStandardKey(accountId, noPoint, server, sodium)).toBe(false);
});
