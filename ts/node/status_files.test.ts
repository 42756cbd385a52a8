/*
 * Checks on a real temporary folder that status photos are replaced and deleted under the right
 * name, and that invalid names touch no file.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createStatusFiles } from './status_files';

const AUTHOR = `05${'ab'.repeat(32)}`;

test('stores photos by author and time, and refuses invalid names', async () => {
  const userData = mkdtempSync(path.join(tmpdir(), 'zelto-statuses-'));
  onTestFinished(() => rmSync(userData, { recursive: true }));
  const files = createStatusFiles(userData);
  await files.write(AUTHOR, 1700, Uint8Array.of(1));
  const file = await files.write(AUTHOR, 1700, Uint8Array.of(2, 3));
  expect(file).toBe(path.join(userData, 'zelto-status', `${AUTHOR}_1700`));
  expect([...readFileSync(file)]).toEqual([2, 3]);

  // The first name fails the account id check, the others the check for a whole number. The cast
  // lets the text pass as a time, since types don't protect at run time.
  const names = [
    [`${AUTHOR}/../../config`, 1],
    [AUTHOR, '1/../../../config.json'],
    [AUTHOR, 1.5],
  ] as [string, number][];
  for (const name of names) {
    await expect(files.write(...name, Uint8Array.of(1))).rejects.toThrow('account id');
    await expect(files.remove(...name)).rejects.toThrow('account id');
  }
  expect(readdirSync(userData)).toEqual(['zelto-status']);

  // The second call proves that a missing file is no error.
  await files.remove(AUTHOR, 1700);
  await files.remove(AUTHOR, 1700);
  expect(existsSync(file)).toBe(false);
});
