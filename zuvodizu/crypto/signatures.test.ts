/*
 * Checks three kinds of signatures, both that genuine ones are accepted and that altered ones are
 * refused. The first test lets a group admin issue credentials to a member and then plays the
 * service node that verifies the member's requests. The second covers the blinded key for update
 * checks, and the third converts between X25519 and Ed25519 keys. All tests share the people and
 * the admin wrapper that are created once before they run.
 */
import sodium from 'libsodium-wrappers-sumo';
import { beforeAll, expect, test } from 'vitest';
import { MetaGroupWrapperNode } from '../group/meta_group';
import { makePerson, type Person } from '../testing/people';
import { toBytes } from './bytes';
import { type MemberRequest, verifyMemberRequest } from './credentials';
import { ready, toX25519Public, toX25519Secret } from './keys';
import { BlindingWrapperNode, verifyVersionRequest } from './version_blinding';
import { signWithX25519, verifyWithX25519 } from './xed25519';

/**
 * Starts with the method and the namespace 11 that `isAccepted` passes by default.
 */
const TEXT = 'retrieve111800000000000';

let admin: MetaGroupWrapperNode;
let group: Person;
let member: Person;

// The keys can only be made after `ready`, because libsodium has to be loaded first.
beforeAll(async () => {
  await ready;
  [group, member] = [4, 2].map(makePerson);
  admin = makeAdmin(group);
});

test("a service node accepts permitted requests of a group's member until an admin revokes the member's access", () => {
  const credentials = admin.makeSwarmSubAccount(member.id);
  expect(credentials.length).toBe(100);
  expect(admin.swarmVerifySubAccount(credentials)).toBe(true);
  // `isRevoked` looks into this set at each call, so the test can revoke and restore access
  // without making new credentials.
  const revoked = new Set<string>();
  const signed = admin.swarmSubaccountSign(toBytes(TEXT), credentials);
  // `change` is spread last, so it overrides both the defaults and the signed fields. Without an
  // argument the request is a valid one.
  const isAccepted = (change: Partial<MemberRequest> = {}) =>
    verifyMemberRequest({
      groupId: group.groupId,
      method: 'retrieve',
      namespace: 11,
      signedText: TEXT,
      isRevoked: key => revoked.has(key),
      ...signed,
      ...change,
    });
  const check = () => ({
    retrieve: isAccepted(),
    'retrieve as revoked': isAccepted({ namespace: -11 }),
    store: isAccepted({ method: 'store' }),
    expire: isAccepted({ method: 'expire', namespace: undefined }),
  });
  const all = { retrieve: true, 'retrieve as revoked': true, store: true, expire: true };
  expect(check()).toEqual(all);
  revoked.add(admin.swarmSubAccountToken(member.id));
  // Only the request for namespace -11 survives the revocation, so a removed member can still read
  // that one.
  const last = { retrieve: false, 'retrieve as revoked': true, store: false, expire: false };
  expect(check()).toEqual(last);
  // The set compares exact strings. A revoked member must not get in by writing the same key in
  // capitals.
  expect(isAccepted({ member_key: signed.member_key.toUpperCase() })).toBe(false);
  revoked.clear();
  expect(check()).toEqual(all);

  // A second group with the same member. Its credentials are well formed, but approved by the
  // wrong admin.
  const elsewhere = makeAdmin(makePerson(5));
  const foreign = elsewhere.swarmSubaccountSign(
    toBytes(TEXT),
    elsewhere.makeSwarmSubAccount(member.id),
  );
  // Access has been restored by now, so each refusal is due to the change itself and not to the
  // revocation.
  const refused: Record<string, Partial<MemberRequest>> = {
    'config store': { method: 'store', namespace: 13 },
    deletion: { method: 'delete' },
    'another text': { signedText: `${TEXT}0` },
    'another group': { groupId: makePerson(5).groupId },
    'credentials of another group': foreign,
    'an own key without the admin': { ...foreign, member_signature: signed.member_signature },
    'a key that is none': { member_key: 'key' },
    'no signature': { signature: '' },
  };
  // The name of the case is passed to `expect`, so a failure shows which change was accepted.
  for (const [what, change] of Object.entries(refused)) {
    expect(isAccepted(change), what).toBe(false);
  }
  expect(elsewhere.swarmVerifySubAccount(credentials)).toBe(false);
  expect(admin.swarmVerifySubAccount(credentials.subarray(1))).toBe(false);
});

test("signs update checks with a key that never changes, but is not the account's key", () => {
  const ed25519SecretKey = member.secretKey;
  const key = BlindingWrapperNode.blindVersionPubkey({ ed25519SecretKey });
  const request = { timestampSeconds: 1_800_000_000, method: 'GET', path: '/v?a=b', body: null };
  const signature = BlindingWrapperNode.blindVersionSignRequest({
    ed25519SecretKey,
    sigTimestampSeconds: request.timestampSeconds,
    sigMethod: request.method,
    sigPath: request.path,
    sigBody: request.body,
  });
  expect(key).toBe(BlindingWrapperNode.blindVersionPubkey({ ed25519SecretKey }));
  expect(verifyVersionRequest(key, signature, request)).toBe(true);
  const other = BlindingWrapperNode.blindVersionPubkey({ ed25519SecretKey: group.secretKey });
  expect(verifyVersionRequest(other, signature, request)).toBe(false);
  // The prefix without a key has to give false, not an exception.
  expect(verifyVersionRequest('25', signature, request)).toBe(false);
  // Each change is made after signing. The signed body was null, which is signed like an empty
  // one, so a body of one byte has to fail.
  for (const change of [{ timestampSeconds: 1 }, { method: 'POST' }, { body: toBytes('b') }]) {
    expect(verifyVersionRequest(key, signature, { ...request, ...change })).toBe(false);
  }
});

test('a signature made with an X25519 key can be verified with the matching Ed25519 key whose highest bit is 0', () => {
  // Sixteen people, so that keys with both values of the sign bit occur. The message grows from 0
  // to 105 bytes.
  const signs = new Set<number>();
  for (let i = 0; i < 16; i++) {
    const { publicKey, secretKey } = makePerson(100 + i);
    const message = toBytes('message'.repeat(i));
    const x25519Key = toX25519Public(publicKey);
    const signature = signWithX25519(toX25519Secret(secretKey), message);
    const withoutSign = Uint8Array.from(publicKey);
    // Clears the sign bit, the highest bit of the last byte: 0x85 becomes 0x05.
    withoutSign[31] &= 0x7f;
    signs.add(publicKey[31] >> 7);
    // This bit has to be free, since `verifyWithX25519` reads the sign of the Ed25519 key from it.
    expect(signature[63] & 0x80).toBe(0);
    expect(sodium.crypto_sign_verify_detached(signature, message, withoutSign)).toBe(true);
    expect(verifyWithX25519(x25519Key, message, signature)).toBe(true);

    const ofEd25519 = sodium.crypto_sign_detached(message, secretKey);
    // A normal Ed25519 signature leaves that bit 0, so it is checked against the key with sign 0.
    // It fails if the signer's key has sign 1, until the next line copies the sign into the
    // signature.
    expect(verifyWithX25519(x25519Key, message, ofEd25519)).toBe(publicKey[31] < 0x80);
    ofEd25519[63] |= publicKey[31] & 0x80;
    expect(verifyWithX25519(x25519Key, message, ofEd25519)).toBe(true);

    expect(verifyWithX25519(x25519Key, toBytes('another'), signature)).toBe(false);
    expect(verifyWithX25519(toX25519Public(member.publicKey), message, signature)).toBe(false);
    // This has the right length but is no valid key, so the conversion gives null and the result
    // is false.
    expect(verifyWithX25519(new Uint8Array(32).fill(255), message, signature)).toBe(false);
    expect(verifyWithX25519(x25519Key, message, signature.subarray(1))).toBe(false);
  }
  // Proves that both signs really occurred. Otherwise the checks above might have covered just one
  // case.
  expect([...signs].sort()).toEqual([0, 1]);
});

/**
 * The acting user is person 1 for every group, so it differs from the member, who is person 2.
 * Without a dump the wrapper starts empty.
 */
function makeAdmin({ publicKey, secretKey }: Person): MetaGroupWrapperNode {
  return new MetaGroupWrapperNode({
    groupEd25519Pubkey: publicKey,
    groupEd25519Secretkey: secretKey,
    userEd25519Secretkey: makePerson(1).secretKey,
    metaDumped: null,
  });
}
