/*
 * Checks the detection of Debian against made-up system folders, so the machine's own files don't
 * matter; the positive cases need Linux.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { isDebianBased } from './debian';

test.each([
  ['ID="debian"', true],
  ['ID=mint\nID_LIKE="ubuntu debian"', true],
  ['ID=fedora', false],
  ['VARIANT_ID=debian\nID=other', false],
  [null, false],
])('recognises %o as based on Debian: %s', (release, expected) => {
  const root = mkdtempSync(path.join(tmpdir(), 'zelto-system-'));
  mkdirSync(path.join(root, 'etc'));
  // For null no file is written, so reading it fails and the answer must be false.
  if (release) writeFileSync(path.join(root, 'etc/os-release'), `NAME=x\n${release}\n`);
  expect(isDebianBased(root)).toBe(expected);
  rmSync(root, { recursive: true });
});
