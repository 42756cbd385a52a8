/*
 * Checks how encrypted attachments become readable URLs, and how padding hides their size. The
 * first tests write files into a temporary attachment folder, ask DecryptedAttachmentsManager for
 * URLs and read the content back through them. They share one database, one folder and the
 * manager's memory of decrypted files, so each test uses file names of its own. The last test
 * needs none of this: it compares padded sizes with a table and removes the padding again.
 */
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { attachmentFolder } from '../../data/attachment_folder';
import { Data } from '../../data/data';
import { type ConnectedDatabase, connectDatabase } from '../../data/testing/connect_database';
import { getAbsoluteAttachmentPath } from '../../shared/attachment_paths';
import type { StartRecord } from '../../shared/contract';
import { setStartRecord } from '../../shared/start_record';
import { DURATION } from '../../util/constants';
import { installNodeWorkers } from '../../webworker/testing/node_workers';
import { addAttachmentPadding, getUnpaddedAttachment } from './attachment_padding';
import { DecryptedAttachmentsManager } from './decrypted_attachments_manager';
import { encryptAttachmentBufferRenderer } from './local_attachments_encrypter';

const { getDecryptedMediaUrl, getAlreadyDecryptedMediaUrl, cleanUpOldDecryptedMedias } =
  DecryptedAttachmentsManager;

let database: ConnectedDatabase;

beforeAll(installNodeWorkers);
beforeAll(async () => {
  database = await connectDatabase();
  const { userDataPath } = database;
  // Only two fields are filled, hence the cast. Code that reads another field of the record gets
  // undefined here.
  setStartRecord({ userDataPath, platform: 'linux' } as StartRecord);
  await Data.generateAttachmentKeyIfEmpty();
});
afterAll(async () => {
  setStartRecord(undefined);
  await database.remove();
});

/**
 * Stores the content encrypted, under a path relative to the attachment folder. Tests that need an
 * unencrypted file call attachmentFolder.writeFile directly.
 */
async function writeFile(name: string, content: string) {
  const bytes = new TextEncoder().encode(content);
  const { encryptedBufferWithHeader } = await encryptAttachmentBufferRenderer(bytes);
  await attachmentFolder.writeFile(name, encryptedBufferWithHeader);
}

const readUrl = async (url: string) => (await fetch(url)).text();

test('getDecryptedMediaUrl decrypts a file only once for simultaneous calls', async () => {
  await writeFile('aa/picture', 'a picture');
  const absolute = getAbsoluteAttachmentPath('aa/picture');
  // All three calls start before the first one has finished, so a single distinct URL shows that
  // they shared one decryption.
  const urls = await Promise.all(
    [1, 2, 3].map(() => getDecryptedMediaUrl(absolute, 'image/png', false)),
  );
  expect(new Set(urls).size).toBe(1);
  expect(await readUrl(urls[0])).toBe('a picture');
  expect(getAlreadyDecryptedMediaUrl(absolute)).toBe(urls[0]);
  expect(await readUrl(await getDecryptedMediaUrl('aa/picture', 'image/png', false))).toBe(
    'a picture',
  );
});

test('getDecryptedMediaUrl returns the URL unchanged if it is not an encrypted attachment', async () => {
  await attachmentFolder.writeFile('aa/plain', new TextEncoder().encode('never encrypted'));
  const others = [
    '',
    'blob:x',
    'https://host/a.png',
    path.join(database.userDataPath, 'config.json'),
  ];
  // A missing file given by a relative path comes back unchanged, whereas the next test expects a
  // rejection for a missing file given by its absolute path.
  for (const url of [...others, 'aa/missing', getAbsoluteAttachmentPath('aa/plain')]) {
    expect(await getDecryptedMediaUrl(url, 'image/png', false)).toBe(url);
  }
});

test('getDecryptedMediaUrl reads a file again after a failure', async () => {
  const late = getAbsoluteAttachmentPath('aa/late');
  // The failure must not be remembered: the same path has to work once the file exists.
  await expect(getDecryptedMediaUrl(late, 'image/png', false)).rejects.toThrow();
  await writeFile('aa/late', 'here now');
  expect(await readUrl(await getDecryptedMediaUrl(late, 'image/png', false))).toBe('here now');
});

test('cleanUpOldDecryptedMedias removes files that were unused for an hour, but no avatars', async () => {
  await Promise.all([writeFile('aa/idle', 'idle'), writeFile('aa/avatar', 'avatar')]);
  const [idle, avatar] = ['aa/idle', 'aa/avatar'].map(name => getAbsoluteAttachmentPath(name));
  await getDecryptedMediaUrl(idle, 'image/png', false);
  // The file is requested twice: first as a normal file, then as an avatar.
  await Promise.all([false, true].map(as => getDecryptedMediaUrl(avatar, 'image/png', as)));
  // The time is passed in, so the test need not wait. At 59 minutes the idle file must survive,
  // and at 61 it must be gone.
  cleanUpOldDecryptedMedias(performance.now() + 59 * DURATION.MINUTES);
  expect(getAlreadyDecryptedMediaUrl(idle)).not.toBeNull();
  cleanUpOldDecryptedMedias(performance.now() + 61 * DURATION.MINUTES);
  expect(getAlreadyDecryptedMediaUrl(idle)).toBeNull();
  expect(getAlreadyDecryptedMediaUrl(avatar)).not.toBeNull();
});

// Sizes grow in steps of 5 percent from a minimum of 541. For 542 bytes, 130 steps are needed, and
// 1.05 to the power of 130, rounded down, is 568. For 9_900_000 the step would be 10_319_484, but
// the limit caps it at 10_000_000. One byte above the limit, the cap no longer applies.
test.each([
  [0, 541],
  [541, 541],
  [542, 568],
  [1_000, 1_020],
  [1_000_000, 1_041_743],
  [9_900_000, 10_000_000],
  [10_000_000, 10_000_000],
  [10_000_001, 10_319_484],
])('addAttachmentPadding pads %i bytes to %i', (length, paddedLength) => {
  // Filled with sevens, so that the content differs from the zeros of the padding.
  const content = new Uint8Array(length).fill(7);
  const padded = addAttachmentPadding(content);
  expect(padded.length).toBe(paddedLength);
  const unpadded = getUnpaddedAttachment(padded, length);
  // If the length already equals the padded size, there is nothing to remove and the result is
  // null. Otherwise Buffer.compare must return 0, which means equal bytes.
  expect(unpadded && Buffer.compare(unpadded, content)).toBe(length < paddedLength ? 0 : null);
});
