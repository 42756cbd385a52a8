/*
 * Tests how signed feed entries are accepted and when the update check makes offers, installs and
 * restarts. The first test signs a release with a fresh key and reads it back. The other two build
 * a check from stub functions and call it repeatedly, because it remembers earlier answers and
 * installations. The order of the calls within a test therefore matters.
 */
import { generateKeyPairSync, sign } from 'node:crypto';
import { expect, test } from 'vitest';
import { createUpdateCheck } from './check_for_updates';
import { readFeedEntry, signedText } from './release_feed';

const RELEASE = { version: '2.0.0', url: 'https://example.org/app', sha256: 'ab'.repeat(32) };

test('accepts only feed entries signed with the release key', () => {
  const makeKeys = () => {
    const { publicKey, privateKey } = generateKeyPairSync('ed25519');
    // In a JWK, `x` is the raw 32-byte public key in base64url. `readFeedEntry` takes the key as
    // hex, here 64 digits.
    const x = publicKey.export({ format: 'jwk' }).x as string;
    return { privateKey, hex: Buffer.from(x, 'base64url').toString('hex') };
  };
  const keys = makeKeys();
  // The algorithm is null because Ed25519 does its own hashing.
  const signature = sign(null, signedText(RELEASE), keys.privateKey).toString('hex');
  expect(readFeedEntry({ ...RELEASE, signature }, keys.hex)).toEqual(RELEASE);
  // Each case spoils one thing: the key, the hash, the address, and last the signature, which is
  // absent.
  for (const [entry, key] of [
    [{ ...RELEASE, signature }, makeKeys().hex],
    [{ ...RELEASE, signature, sha256: 'cd'.repeat(32) }, keys.hex],
    [{ ...RELEASE, signature, url: 'https://example.com/app' }, keys.hex],
    [RELEASE, keys.hex],
  ] as const) {
    expect(() => readFeedEntry(entry, key)).toThrow();
  }
});

test('after the user has declined a version, offers updates only on request or when there is a newer version', async () => {
  let latest = '2.0.0';
  const offers: string[] = [];
  const check = createUpdateCheck({
    canAutoUpdate: () => true,
    getLatestVersion: () => latest,
    fetchRelease: async () => ({ ...RELEASE, version: latest }),
    // `push` returns the new length, which is at least 1, so this records the offer and answers
    // false.
    offerDownload: async version => offers.push(version) === 0,
    downloadRelease: () => Promise.reject(new Error('nobody wanted it')),
    installRelease: async () => {},
    offerRestart: async () => true,
    restart: async () => {},
    showFailure: async () => {},
  });
  const triggered = { triggeredByNewRelease: true };
  expect(await check(triggered)).toBe(true);
  expect(await check(triggered)).toBe(false);
  expect(await check({ force: true })).toBe(true);
  latest = 'v2.0.1';
  expect(await check({})).toBe(false);
  expect(await check(triggered)).toBe(true);
  latest = '0.0.1';
  expect(await check({ force: true })).toBe(false);
  // The three calls that returned false left no entry: the repeat of a declined version, the check
  // without options, and 0.0.1, which even `force` does not offer.
  expect(offers).toEqual(['2.0.0', '2.0.0', 'v2.0.1']);
});

test('installs a version only once if the user restarts later', async () => {
  const installed: string[] = [];
  const check = createUpdateCheck({
    canAutoUpdate: () => true,
    getLatestVersion: () => RELEASE.version,
    fetchRelease: async () => RELEASE,
    offerDownload: async () => true,
    downloadRelease: async ({ version }) => version,
    installRelease: async file => void installed.push(file),
    offerRestart: async () => false,
    restart: () => Promise.reject(new Error('the user did not want it')),
    showFailure: async () => {},
  });
  // A second installation in the second round would add another '2.0.0' to `installed`.
  for (let times = 0; times < 2; times++) {
    expect(await check({ triggeredByNewRelease: true })).toBe(false);
  }
  expect(installed).toEqual(['2.0.0']);
});
