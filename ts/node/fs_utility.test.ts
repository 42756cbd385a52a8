/*
 * Checks that a failed replacement leaves the old content and that no temporary file stays behind.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { replaceFile } from './fs_utility';

test('replaceFile keeps the existing file if the disk becomes full', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-replace-'));
  const file = path.join(folder, 'photo.jpg');
  writeFileSync(file, 'an old photo');
  // Fails only after the first chunk, so the temporary file has already been started when the
  // error comes.
  async function* fillDisk() {
    yield 'half of ';
    throw new Error('no space left on device');
  }
  await expect(replaceFile(file, fillDisk())).rejects.toThrow('no space');
  expect(readFileSync(file, 'utf8')).toBe('an old photo');
  await replaceFile(file, 'a new photo');
  expect(readFileSync(file, 'utf8')).toBe('a new photo');
  // Covers both calls: the failed one must delete its `.part` file, the successful one must rename
  // it.
  expect(readdirSync(folder)).toEqual(['photo.jpg']);
  rmSync(folder, { recursive: true });
});
