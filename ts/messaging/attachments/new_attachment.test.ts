/*
 * Follows a file from its arrival to a copy on disk. It is stored encrypted with a thumbnail,
 * scaled down if it is a picture to be sent, and handed to the `save-file` handler under a
 * suggested name. The tests share one page, whose `database.main` takes the place of the main
 * process: the image worker and the save handler are registered there. The last two tables need no
 * stored files, since they only derive extensions and names from a record.
 */
import { randomBytes } from 'node:crypto';
import path from 'node:path';
import sharp from 'sharp';
import { beforeAll, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { attachmentFolder } from '../../data/attachment_folder';
import { Data } from '../../data/data';
import { share } from '../../util/testing/share';
import { serveImageWorker } from '../../webworker/workers/node/image/serve_image_worker';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import { ConvoHub } from '../conversations/registry';
import { MessageQueue } from '../sending/queue/message_queue';
import { startConversations } from '../testing/start_conversations';
import { isVoiceMessage } from './attachment';
import { deleteExternalMessageFiles } from './external_files';
import { getExtensionForDisplay, getFileExtension, getSuggestedFilename } from './file_names';
import { getFileAndStoreLocally, processNewAttachment } from './new_attachment';
import { saveAttachmentToDisk } from './save';
import { readAttachmentData } from './stored_files';

const page = share(startConversations, 'end');

// The key comes first because `writeNewAttachmentData` encrypts every file. The worker is loaded
// from `dist`, relative to the working directory, so it must have been built before the tests run.
beforeAll(async () => {
  await Data.generateAttachmentKeyIfEmpty();
  serveImageWorker(page.database.main, path.resolve('dist/node/image_worker.mjs'));
});

const draw = async (format: 'png' | 'jpeg', width: number, height: number) =>
  new Uint8Array(
    await sharp({ create: { width, height, channels: 3, background: 'teal' } })
      [format]()
      .toBuffer(),
  );

test('stores a picture with its size and a thumbnail; deleteExternalMessageFiles deletes both files', async () => {
  const data = await draw('png', 50, 30);
  // U+202E reverses the text after it on screen, so this program would be shown as
  // "holidayexe.png". The stored name must contain U+FFFD instead.
  const fileName = 'holiday\u202Egnp.exe';
  const stored = await processNewAttachment({ data, contentType: 'image/png', fileName });
  // The width and height are those of the picture itself, while the thumbnail is 200 × 200 even
  // though the picture is smaller.
  expect(stored).toMatchObject({
    fileName: 'holiday\uFFFDgnp.exe',
    size: data.length,
    width: 50,
    height: 30,
    thumbnail: { contentType: 'image/webp', width: 200, height: 200 },
    screenshot: null,
  });
  expect(stored).not.toHaveProperty('data');
  expect(await readAttachmentData(stored.path)).toEqual(data);
  const thumbnail = await readAttachmentData(stored.thumbnail!.path);
  expect(await sharp(thumbnail).metadata()).toMatchObject({ width: 200, height: 200 });

  // A screenshot with an empty path must not keep the other two files from being deleted.
  await deleteExternalMessageFiles({ attachments: [{ ...stored, screenshot: { path: '' } }] });
  const paths = [stored.path, stored.thumbnail!.path];
  expect(await Promise.all(paths.map(attachmentFolder.hasFile))).toEqual([false, false]);
});

// Random or empty content can't be decoded, whatever its type claims. The file itself must still
// be stored.
test.each([
  ['application/pdf', 100],
  ['image/png', 100],
  ['image/png', 0],
  ['image/svg+xml', 10],
  [undefined, 10],
])('stores a file of the type "%s" without a thumbnail', async (contentType, length) => {
  const data = new Uint8Array(randomBytes(length));
  // The 7 × 7 is passed in to show that sizes claimed by a record don't survive: the undefined
  // width and height of a file without a thumbnail overwrite them.
  const stored = await processNewAttachment({ data, contentType, width: 7, height: 7 });
  expect(stored).toMatchObject({ thumbnail: null, screenshot: null, fileName: '' });
  expect([stored.width, stored.height]).toEqual([undefined, undefined]);
  expect(await readAttachmentData(stored.path)).toEqual(data);
});

test('scales a photo down before it is sent, and refuses a file that is too large', async () => {
  const choose = (content: Uint8Array<ArrayBuffer>, isVoiceMessage: boolean) => {
    const fileName = 'a.jpg';
    // The file has no type, so `autoScaleFile` can't rule it out by type and tries to decode the
    // content.
    const file = new File([content], fileName);
    return getFileAndStoreLocally({ file, contentType: 'image/jpeg', fileName, isVoiceMessage });
  };
  // The longest side shrinks from 3000 to 2000, and the other by the same factor, from 1500 to
  // 1000.
  expect(await choose(await draw('jpeg', 3000, 1500), false)).toMatchObject({
    width: 2000,
    height: 1000,
    flags: undefined,
  });
  // Ten zero bytes are no picture, so scaling yields null and the original bytes are stored, with
  // the flag of a voice message.
  expect(isVoiceMessage((await choose(new Uint8Array(10), true))!)).toBe(true);
  // These zeros can't be scaled either, so the size of the file itself is compared with the limit.
  await expect(choose(new Uint8Array(10_000_001), false)).rejects.toThrow('too big');
});

test('saves a received file to disk, and then tells the sender that it was saved, unless they are a stranger or blocked', async () => {
  const friend = await page.makeId(2);
  const convo = await ConvoHub.use().getOrCreateAndWait(friend, 'private');
  await convo.setIsApproved(true);
  const notify = vi
    .spyOn(MessageQueue.use(), 'sendTo1o1NonDurably')
    .mockResolvedValue(null as never);
  // The user's answers in order: the first save is cancelled, the next is confirmed. Saves that
  // fail while the content is read never reach the handler and use up no answer.
  const answers = [false, true];
  const saved: Array<[string, Uint8Array]> = [];
  page.database.main.handle('save-file', (_window, name, bytes) => {
    // This runs in the middle of a save, so it proves that no notice is sent before the file is
    // written.
    expect(notify).not.toHaveBeenCalled();
    saved.push([name, bytes]);
    return answers.shift() === true;
  });
  const data = new TextEncoder().encode('a letter');
  const attachment = await processNewAttachment({ data, fileName: '/etc/letter.txt' });
  const save = (changes = {}, messageSender = friend) =>
    saveAttachmentToDisk({
      attachment: { ...attachment, ...changes },
      messageTimestamp: 5,
      messageSender,
      conversationId: friend,
      index: 0,
    });
  await expect(save()).rejects.toMatchObject({ name: 'AbortError' });
  // This file is written without encryption, so reading it gives an empty array. As the record has
  // a size, the save must reject instead of producing an empty file.
  await attachmentFolder.writeFile('aa/foreign', data);
  await expect(save({ path: 'aa/foreign' })).rejects.toThrow('decrypted');
  await expect(save({ path: '', url: '' })).rejects.toThrow('no file');
  await save();
  expect(saved.at(-1)).toEqual(['letter.txt', data]);
  expect(notify).toHaveBeenCalledOnce();
  const [{ pubkey, message }] = notify.mock.calls[0];
  expect(pubkey.key).toBe(friend);
  const { dataExtractionNotification } = PellamService.Content.decode(message.plainTextBuffer());
  expect(dataExtractionNotification).toMatchObject({ type: 2, timestamp: { low: 5 } });

  // One answer for each of the three saves below. The earlier call has to be cleared too, or the
  // check inside the handler would fail.
  answers.push(true, true, true);
  notify.mockClear();
  await save({}, page.accountId);
  await convo.setIsApproved(false);
  await save();
  // Approval is restored before blocking, so that the block alone explains why no notice is sent.
  await convo.setIsApproved(true);
  await BlockedNumberController.block(friend);
  await save();
  expect(notify).not.toHaveBeenCalled();
});

// The two functions differ in the first two rows. For saving, the type `image/gif` outweighs the
// name, and `video/quicktime` becomes "mov"; for display, the name wins, and without one the
// subtype is shown as it is.
test.each([
  ['image/gif', 'funny-cat.mov', 'gif', 'mov'],
  ['video/quicktime', '', 'mov', 'quicktime'],
  ['application/vnd.oasis.opendocument.spreadsheet', 'funny-cat.odt', 'odt', 'odt'],
  ['', 'funny-cat.ini', 'ini', 'ini'],
  [null, 'funny-cat', undefined, undefined],
])('type "%s" and name "%s" have the extension %s', (contentType, fileName, saved, shown) => {
  expect(getFileExtension({ contentType, fileName })).toBe(saved);
  expect(getExtensionForDisplay({ contentType, fileName })).toBe(shown);
});

// An empty name or ".." is replaced by one made of the time and the index. The long name is cut to
// fit 255 bytes: "Ж" takes two bytes in UTF-8, so 125 of them and ".pdf" make 254, and one more
// would make 256.
test.each([
  ['', 'video/quicktime', 'vessa-attachment-1970-01-01-000000_003.mov'],
  ['..', '', 'vessa-attachment-1970-01-01-000000_003'],
  ['a.b', 'video/quicktime', 'a.b'],
  ['CV', 'application/pdf', 'CV.pdf'],
  ['vessa-audio-message', 'audio/mp3', 'vessa-audio-message.mp3'],
  ['Dr. Ada', 'application/octet-stream', 'Dr. Ada'],
  ['funny-cat.mov', 'video/mp4', 'funny-cat.mov'],
  ['.hidden', 'application/octet-stream', '.hidden'],
  [`${'Ж'.repeat(200)}.pdf`, 'application/pdf', `${'Ж'.repeat(125)}.pdf`],
  ['..\\..\\Start\\run\u0000.exe\n', '', 'run.exe'],
])('a file with the name "%s" and the type "%s" is saved as %s', (fileName, contentType, saved) => {
  // Midnight in local time gives the same name in every time zone. In UTC it is 0, which becomes 1
  // ms and still falls into the same second.
  const timestamp = new Date(1970, 0, 1).getTime() || 1;
  const attachment = { fileName, contentType };
  expect(getSuggestedFilename({ attachment, timestamp, index: 3 })).toBe(saved);
});
