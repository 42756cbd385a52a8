/*
 * Checks which file the handler gives for a URL, using a temporary folder with application pages
 * and user data. Each case names the expected file, or null if the request must be refused.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createFileHandler } from './protocol_filter';

/**
 * The folders ending in "-old" start with the name of a served folder, so a comparison of prefixes
 * without the separator would let them through.
 */
const FILES = [
  'pages/background.html',
  'pages-old/secret.js',
  'data/config.json',
  'data/sql/db.sqlite',
  'data/logs/main.log',
  'data/browser/Local State',
  'data/zelto-status/photo #1?.png',
  'data/zelto-status-old/photo.png',
];

let root: string;

beforeAll(() => {
  // The temporary folder may itself be reached through a symbolic link. The handler compares real
  // paths, so without this step it would refuse every file.
  root = realpathSync(mkdtempSync(path.join(tmpdir(), 'zelto-pages-')));
  for (const file of FILES) {
    mkdirSync(path.dirname(path.join(root, file)), { recursive: true });
    writeFileSync(path.join(root, file), '');
  }
  // Both links lie inside served folders but lead out of them, so only a check of the real path
  // can refuse them.
  symlinkSync(path.join(root, 'data/config.json'), path.join(root, 'data/zelto-status/link.png'));
  symlinkSync(path.join(root, 'data'), path.join(root, 'pages/linked'));
});
afterAll(() => rmSync(root, { recursive: true }));

// "..%2f" survives the parsing of the URL and becomes "../" only when the handler decodes it.
// "%E0%A4%A" can't be decoded at all. "/" and "/user-data/zelto-status" name a served folder
// itself, not a file in it.
test.each([
  ['/background.html?theme=dark#top', 'pages/background.html'],
  ['/user-data/zelto-status/photo%20%231%3F.png?small', 'data/zelto-status/photo #1?.png'],
  ['/user-data/config.json', null],
  ['/user-data/sql/db.sqlite', null],
  ['/user-data/logs/main.log', null],
  ['/user-data/browser/Local%20State', null],
  ['/user-data/zelto-status/..%2fconfig.json', null],
  ['/user-data/zelto-status/link.png', null],
  ['/user-data/zelto-status-old/photo.png', null],
  ['/user-data/zelto-status', null],
  ['/..%2fpages-old/secret.js', null],
  ['/..%2fdata%2fconfig.json', null],
  ['/linked/config.json', null],
  ['/%E0%A4%A', null],
  ['/', null],
])('answers a request for %s with the file %s', (address, file) => {
  const answer = createFileHandler({
    pages: path.join(root, 'pages'),
    userData: path.join(root, 'data'),
  });
  const given = answer({ url: new URL(address, 'https://pages.example') });
  expect(given && 'file' in given ? path.relative(root, given.file) : null).toBe(file);
});
