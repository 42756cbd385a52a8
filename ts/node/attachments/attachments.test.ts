/*
 * Runs the attachment functions on real files, since the rules they keep depend on how the file
 * system treats links and existing files. Each test gets a new user data folder with an empty
 * attachments folder in it. Files are put there directly, without the functions under test, and
 * listings of the whole user data folder then show whether anything outside the attachments
 * changed.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createAttachmentFiles } from './attachment_files';
import { getAttachmentsPath } from './attachments_folder';

/**
 * A path with a subfolder, which `write` has to create first.
 */
const NAME = `ab/${'ab'.repeat(32)}`;
const BYTES = Uint8Array.of(1, 2, 3);

let userDataPath: string;
let folder: string;

beforeEach(() => {
  userDataPath = mkdtempSync(path.join(tmpdir(), 'zelto-attachments-'));
  folder = getAttachmentsPath(userDataPath);
  mkdirSync(folder);
});

afterEach(() => rmSync(userDataPath, { recursive: true }));

/**
 * Does not check the path, so `../config.json` ends up beside the attachments folder.
 */
function addFile(relativePath: string): void {
  const filePath = path.join(folder, relativePath);
  mkdirSync(path.dirname(filePath), { recursive: true });
  writeFileSync(filePath, BYTES);
}

const listUserData = () => readdirSync(userDataPath, { recursive: true }).sort();

test('never overwrites a file, and does not fail when deleting a missing one', async () => {
  const files = createAttachmentFiles(folder);
  await files.write(NAME, BYTES);
  await expect(files.write(NAME, Uint8Array.of(4))).rejects.toThrow('EEXIST');
  // Also shows that the rejected write neither changed nor deleted the first file.
  expect(Uint8Array.from(await files.read(NAME))).toEqual(BYTES);
  await files.remove(NAME);
  await files.remove(NAME);
  expect(await files.exists(NAME)).toBe(false);
});

test('deletes an incomplete file after a failed write', async () => {
  const files = createAttachmentFiles(folder);
  // `writeFile` accepts an iterable. This one yields three bytes and then throws, so the write
  // fails when the file already exists, as on a full disk.
  const torn = (function* () {
    yield BYTES;
    throw new Error('ENOSPC');
  })();
  await expect(files.write(NAME, torn as never)).rejects.toThrow('ENOSPC');
  expect(await files.exists(NAME)).toBe(false);
});

test.each([
  ['the folder itself', ''],
  ['the folder itself', '.'],
  ['the folder itself', 'ab/../'],
  ['a file above the folder', '../config.json'],
  ['a file in another folder whose name begins alike', '../attachments.noindex-old/file'],
  ['a file in a linked folder', 'linked/config.json'],
  ['a new file in a linked folder', 'linked/new/file'],
])('refuses to read or write %s: "%s"', async (_what, relativePath) => {
  const files = createAttachmentFiles(folder);
  addFile(NAME);
  addFile('../config.json');
  // The path of this folder begins with the full path of the attachments folder, so comparing only
  // the beginnings of paths would let it through.
  addFile('../attachments.noindex-old/file');
  // Paths through this link look as if they were below the folder, but lead to its parent.
  symlinkSync(userDataPath, path.join(folder, 'linked'));
  const before = listUserData();

  // The functions can be called without their object because they use `root` from the closure and
  // not `this`.
  for (const run of [files.read, files.remove, files.exists]) {
    await expect(run(relativePath)).rejects.toThrow('Invalid relative path');
  }
  await expect(files.write(relativePath, BYTES)).rejects.toThrow('Invalid relative path');
  // An unchanged listing shows that `write` checks the path before it creates folders such as
  // `linked/new`.
  expect(listUserData()).toEqual(before);
});

test('reads, writes and deletes no file to which a symbolic link points', async () => {
  const files = createAttachmentFiles(folder);
  addFile('../config.json');
  symlinkSync(path.join(userDataPath, 'config.json'), path.join(folder, 'link'));
  // The target does not exist. A write that followed the link would create `new.json`.
  symlinkSync(path.join(userDataPath, 'new.json'), path.join(folder, 'dangling'));

  await expect(files.read('link')).rejects.toThrow('ELOOP');
  await expect(files.write('dangling', BYTES)).rejects.toThrow('EEXIST');
  await files.remove('link');
  // Only the link is gone: its target `config.json` is still there.
  expect(listUserData()).toEqual([
    'attachments.noindex',
    'attachments.noindex/dangling',
    'config.json',
  ]);
});
