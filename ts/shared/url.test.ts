/*
 * Checks how the fragment of a file's URL is written and read, and which URLs count as files. The
 * code under test takes the default server from the global start record, so the tests set a
 * deployment first and clear it at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { StartRecord } from './contract';
import { setStartRecord } from './start_record';
import {
  addProfileKeyToUrl,
  extractDetailsFromUrlFragment,
  extractLastPathSegment,
  parseFileServerUrl,
  stringifyFragmentParams,
} from './url';

const FILE = 'http://files.example/file/12';
const ED = 'ed'.repeat(32);
const X = 'a0'.repeat(32);
const OTHER = 'bb'.repeat(32);

/**
 * The cast allows a record with nothing but the deployment, which is the part that `url.ts` reads.
 */
const deploy = (deployment: object) => setStartRecord({ deployment } as StartRecord);
const deployment = { FILE_SERVER_ED_PK: ED, FILE_SERVER_X_PK: X };

beforeAll(() => deploy(deployment));
afterAll(() => setStartRecord(undefined));

test('writes the URL parameter "d" without "=", and reads both forms', () => {
  expect(stringifyFragmentParams([['d', '']])).toBe('d');
  const params = [
    ['p', OTHER],
    ['d', ''],
  ] as const;
  expect(stringifyFragmentParams(params)).toBe(`p=${OTHER}&d`);

  // `url` is the fragment that remains. `p` is dropped if it names the default server by either of
  // its keys. `#d=` becomes `#d` only where a parameter is removed, since otherwise the URL is
  // returned unchanged.
  const cases: Array<[fragment: string, key: string, flag: boolean, url: string]> = [
    ['', ED, false, ''],
    ['#d', ED, true, '#d'],
    [`#d=&p=${OTHER}`, OTHER, true, `#d=&p=${OTHER}`],
    [`#p=${ED}&d`, ED, true, '#d'],
    [`#p=${X}`, X, false, ''],
    [`#e=0a&p=${OTHER}`, OTHER, false, `#p=${OTHER}`],
    ['#e=0a', ED, false, ''],
  ];
  for (const [fragment, serverEd25519Pk, deterministicEncryption, rest] of cases) {
    expect(extractDetailsFromUrlFragment(new URL(FILE + fragment)), fragment).toMatchObject({
      serverEd25519Pk,
      deterministicEncryption,
      urlWithoutProfileKey: FILE + rest,
    });
  }
  // An empty `p` is not null, so `??` does not fall back to the default server.
  expect(() => extractDetailsFromUrlFragment(new URL(`${FILE}#p=`))).toThrow('serverPubkey');
});

test('adds a profile key to a URL that has none, and separates it from the URL again', () => {
  const url = addProfileKeyToUrl(new URL(`${FILE}#d`), '0a0b');
  expect(addProfileKeyToUrl(url, 'ffff').href).toBe(`${FILE}#d&e=0a0b`);
  expect(extractDetailsFromUrlFragment(url)).toMatchObject({
    profileKey: '0a0b',
    urlWithoutProfileKey: `${FILE}#d`,
  });
});

test('parseFileServerUrl refuses URLs of the public community host, but not of similar hosts', () => {
  expect(parseFileServerUrl(FILE)?.href).toBe(FILE);
  // An empty host matches no URL, so nothing is refused.
  deploy({ ...deployment, PUBLIC_COMMUNITY_HOST: '' });
  expect(parseFileServerUrl(FILE)?.href).toBe(FILE);
  deploy({ ...deployment, PUBLIC_COMMUNITY_HOST: 'open.example' });
  expect(parseFileServerUrl('https://open.example/file/1')).toBeNull();
  expect(parseFileServerUrl('https://open.example.org/file/1')).not.toBeNull();
  expect(parseFileServerUrl('file/1')).toBeNull();
});

test('extractLastPathSegment returns the id of the file', () => {
  // The slash at the end yields an empty segment, which is skipped.
  expect(extractLastPathSegment(new URL(`${FILE}/#d`))).toBe('12');
  expect(extractLastPathSegment(new URL('http://files.example/'))).toBeNull();
});
