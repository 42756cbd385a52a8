/*
 * Runs the status code against a messenger from `connectMessenger`, in which numbered accounts
 * play the contacts and their swarms show what was sent to them. Most of the setup is shared: one
 * page, one folder for photos, and account 2 as the accepted friend. `afterEach` resets the
 * clocks, the network faults and the stored statuses, but not the swarms or the contacts. The
 * order of the tests therefore matters: some expect the swarm of account 2 to be empty or to hold
 * a single message, and must run before others that post to it.
 */
import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { zeltostatus } from '../../../protos';
import { channels } from '../../data/channels';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import { publishIsOnline } from '../../network/onions/network_status';
import { NetworkTime } from '../../network/storage/network_time';
import { createStatusFiles } from '../../node/status_files';
import { listen, tell } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { ConvoHub } from '../conversations/registry';
import { PersistedJobRunner, runners } from '../jobs/runner';
import { startJobRunners } from '../jobs/start_runners';
import { StatusPhotoJob } from '../jobs/status_photo';
import { connectMessenger } from '../testing/connect_messenger';
import { STATUS_PREFIX, VIEWED_PREFIX, writeReceipt, writeStatus } from './bodies';
import { markViewed } from './mark_viewed';
import { writePhoto } from './photo_files';
import { deleteMine, postAgain, postText } from './post';
import { onStatusMessage } from './receive';
import { addStatusJob } from './send';
import { STATUS_TTL_MS, StatusStore } from './store';

let page: Awaited<ReturnType<typeof connectMessenger>>;
let folder: string;
let friend: string;
/**
 * Counts the calls that write a photo, so that a test can tell that a download got as far as its
 * file.
 */
let writes = 0;

beforeAll(async () => {
  page = await connectMessenger();
  const { main, userDataPath } = page.database;
  const files = createStatusFiles(userDataPath);
  // Connects the two calls that `photo_files.ts` makes to the main process with file functions
  // that work in the test's own user data folder.
  main.handle('write-status-file', (_window, ...status) => {
    writes++;
    return files.write(...status);
  });
  main.handle('delete-status-file', (_window, ...status) => files.remove(...status));
  folder = path.join(userDataPath, 'zelto-status');
  // `writePhoto` encrypts what it stores, so the attachment key is created before any test can
  // write a photo.
  await Data.generateAttachmentKeyIfEmpty();
  await startJobRunners();
  friend = await accept(2);
});
afterAll(() => page.end());
// The real clock has to return before `learnTime`, which then undoes what `travelTo` or a reset in
// a test did to the network time. Leftover statuses would break later tests, since these compare
// the whole list.
afterEach(() => {
  vi.useRealTimers();
  learnTime();
  page.network.faults.clear();
  for (const { author, ts } of StatusStore.all()) StatusStore.delete(author, ts);
});

/**
 * An approved private conversation is what `isContact` asks for, so the account can now send us
 * statuses and is in the audience of ours.
 */
async function accept(accountNumber: number): Promise<string> {
  const id = await page.makeId(accountNumber);
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  await convo.setIsApproved(true, false);
  return id;
}

/** Sets the clocks of the computer and the network. */
function travelTo(time: number): void {
  // Fakes `Date` alone. Timers keep running, so requests, pauses and polls still make progress
  // while the date stands still.
  vi.useFakeTimers({ toFake: ['Date'], now: time });
  learnTime();
}

/**
 * An offset of zero from each node makes the network time follow the computer's clock, whether
 * that is real or faked.
 */
function learnTime(): void {
  NetworkTime.reset();
  for (const node of ['a', 'b', 'c']) NetworkTime.setLatestTimestampOffset(0, 'test', node);
}
const writeText = (text: string) => writeStatus({ textAttachment: { text, textStyle: 2 } });
/**
 * Has what `findPhoto` demands. Tests spoil one field at a time, or replace the address, key and
 * size with those of a real upload.
 */
const PHOTO = { cdnKey: 'http://f/file/1#d', contentType: 'image/png', key: new Uint8Array(32) };
const bodiesOf = async (accountNumber: number) =>
  (await page.readSwarm(accountNumber)).map(({ dataMessage }) => dataMessage?.body);

test('stores statuses only from accepted contacts, each once, and does not show them as chat messages', async () => {
  const stranger = await page.makeId(3);
  await ConvoHub.use().getOrCreateAndWait(stranger, 'private');
  const dataMessage = { body: writeText('Good morning') };
  const [sentAt] = await page.send(2, [{ dataMessage }]);
  // The same sender and `sentAt` identify the same status, so this copy must not add a second row.
  // Account 3 has a conversation but is not approved, so its status is dropped.
  await page.send(2, [{ dataMessage, sentAt }]);
  await page.write(3, { body: writeText('Buy now') });
  await page.poll();
  expect(StatusStore.all()).toEqual([
    {
      author: friend,
      ts: sentAt,
      kind: 'text',
      text: { text: 'Good morning', textStyle: 2 },
      viewed: false,
      mine: false,
    },
  ]);
  expect(ConvoHub.use().getOrThrow(friend).getActiveAt()).toBeFalsy();
});

// The first three bodies are turned down by `findPhoto`, and the empty status has neither a text
// nor a photo. The others are malformed. A rejection of `onStatusMessage` would fail the test too,
// since it is awaited.
test.each([
  ['a video', writeStatus({ fileAttachment: { ...PHOTO, contentType: 'video/mp4' } })],
  ['a photo without an address', writeStatus({ fileAttachment: { ...PHOTO, cdnKey: '' } })],
  ['a photo without a key', writeStatus({ fileAttachment: { ...PHOTO, key: new Uint8Array() } })],
  ['an empty status', writeStatus({})],
  ['invalid base64', `${STATUS_PREFIX}§`],
  ['an invalid status', `${STATUS_PREFIX}//////`],
  ['an invalid receipt', `${VIEWED_PREFIX}//////`],
])('ignores %s', async (_what, body) => {
  await onStatusMessage(friend, Date.now(), body);
  expect(StatusStore.all()).toEqual([]);
});

test('neither shows nor sends a status that could not be stored', async () => {
  // Storing comes before `fanOut` in `addText`, so this error must prevent the sending as well.
  vi.spyOn(channels, 'createOrUpdateItem').mockRejectedValueOnce(new Error('the disk is full'));
  expect(await postText({ text: 'Lost', textStyle: 2 })).toBe(false);
  expect(StatusStore.all()).toEqual([]);
  expect(await bodiesOf(2)).toEqual([]);
});

test('truncates texts that are longer than the composer allows', async () => {
  // A flag takes four code units, so 9000 flags are 36,000 units. The first cut to 10,000 units
  // leaves 2500 flags, and the second leaves the 700 characters that a text may have.
  await onStatusMessage(friend, Date.now(), writeText('🇳🇬'.repeat(9000)));
  expect(StatusStore.all()[0].text?.text).toBe('🇳🇬'.repeat(700));
});

test('removes a status and its photo a day after it was posted', async () => {
  const ts = Date.now();
  const [fileUrl, key, size] = await uploadPhoto();
  const fileAttachment = { ...PHOTO, cdnKey: fileUrl, key, size };
  await onStatusMessage(friend, ts, writeStatus({ fileAttachment }));
  // `onStatusMessage` doesn't wait for the download, so the path of the file appears some time
  // later.
  await expect.poll(() => StatusStore.all()[0].file).toBe(path.join(folder, `${friend}_${ts}`));
  // With latin1 each byte becomes one character, so the search also works in binary data. Finding
  // the plain text would mean that the photo was stored unencrypted.
  expect(await readFile(StatusStore.all()[0].file!, 'latin1')).not.toContain('a photo');
  await onStatusMessage(friend, ts + 1, writeText('a millisecond younger'));

  // The first status is now exactly `STATUS_TTL_MS` old and has expired, while the second is one
  // millisecond short of that and stays.
  travelTo(ts + STATUS_TTL_MS);
  let isTold = false;
  // Reading the list drops expired statuses, and must do so without announcing a change.
  const stopListening = listen('statusesChanged', () => {
    isTold = true;
  });
  expect(StatusStore.all()).toMatchObject([{ ts: ts + 1 }]);
  stopListening();
  expect(isTold).toBe(false);
  await expect.poll(() => readdir(folder)).toEqual([]);
  await onStatusMessage(friend, ts, writeText('too late'));
  expect(StatusStore.all()).not.toContainEqual(expect.objectContaining({ ts }));
});

test('deletes a downloaded photo if its status was removed during the download', async () => {
  const [fileUrl, key, size] = await uploadPhoto();
  const writesBefore = writes;
  const fileAttachment = { ...PHOTO, cdnKey: fileUrl, key, size };
  const ts = Date.now();
  await onStatusMessage(friend, ts, writeStatus({ fileAttachment }));
  // The download started by the line above is still running here, so `fetchPhoto` finds no row
  // once it has written the file.
  StatusStore.delete(friend, ts);
  // The folder is empty before the download too, so checking it proves something only after the
  // write has been counted.
  await expect.poll(() => writes, { timeout: 10_000 }).toBe(writesBefore + 1);
  await expect.poll(() => readdir(folder)).toEqual([]);
});

test('when the network is back, sends current contacts the statuses that were posted offline, except deleted ones', async () => {
  const former = await accept(10);
  const others = [4, 5, 6, 7, 8];
  await Promise.all(others.map(accept));
  // Both statuses are posted while offline, so their jobs have to wait. This leaves time to delete
  // the first and to withdraw the approval of account 10.
  publishIsOnline(false);
  await postText({ text: 'taken back', textStyle: 1 });
  const [{ ts: lastTs }] = StatusStore.all();
  deleteMine(lastTs);
  // Wait for the next millisecond, because the time identifies a status.
  await vi.waitUntil(() => NetworkTime.now() > lastTs, { interval: 1 });
  await postText({ text: 'still there', textStyle: 1 });
  const [{ ts }] = StatusStore.all();
  // Account 10 was in the audience when the status was posted. Recipients must therefore be
  // checked again when the job sends.
  await ConvoHub.use().getOrThrow(former).setIsApproved(false, false);
  publishIsOnline(true);
  for (const number of [2, ...others]) {
    // Exactly one message per contact shows that the deleted status was not sent. Its time must be
    // that of posting, not that of the network's return.
    await expect.poll(() => bodiesOf(number), { timeout: 20_000 }).toHaveLength(1);
    const [{ sigTimestamp, dataMessage }] = await page.readSwarm(number);
    expect(Number(sigTimestamp)).toBe(ts);
    const bytes = Buffer.from(dataMessage!.body!.slice(STATUS_PREFIX.length), 'base64');
    const { textAttachment } = zeltostatus.StoryMessage.decode(bytes);
    expect(textAttachment?.text).toBe('still there');
  }
  await expect.poll(() => StatusStore.all()[0].state).toBeUndefined();
  // Checked after the state has been cleared, when the sending is over and nothing more can arrive
  // for account 10.
  expect(await bodiesOf(10)).toEqual([]);
});

test('shows whether a status is being sent or has failed, and keeps a failed one until the user posts it again', async () => {
  const notices: string[] = [];
  onTestFinished(listen('notice', ({ description }) => notices.push(description)));
  const author = page.us;
  const ts = NetworkTime.now();
  const photo = { contentType: 'image/jpeg', width: 1, height: 1 };
  // The first fault makes the upload of the photo fail, the second the delivery of messages, so
  // that both kinds of status run into errors.
  page.network.faults.add({ on: 'POST /file', status: 507 });
  page.network.faults.add({ on: 'store', status: 500 });
  // These three steps are those of `addPhoto` without the image processing: file, row, then job.
  const file = await writePhoto(author, ts, new Uint8Array([1]));
  await StatusStore.insertOurs({ author, ts, kind: 'image', file });
  await addStatusJob(new StatusPhotoJob({ ts, ...photo }));
  await postText({ text: 'Hello', textStyle: 1 });
  const readStates = () => StatusStore.all().map(({ state }) => state);
  expect(readStates()).toEqual(['sending', 'sending']);
  // Each poll moves the faked date on by a minute, so that the pauses between attempts pass
  // quickly, and then reads the states.
  const skipPause = () => {
    travelTo(Date.now() + DURATION.MINUTES);
    return readStates();
  };
  await expect.poll(skipPause, { interval: 1000, timeout: 20_000 }).toEqual(['failed', 'failed']);
  expect(notices).toEqual(['My status: Failed to send', 'My status: Failed to send']);

  // Received statuses would have expired long ago at this time. Our failed ones must still be in
  // the list.
  travelTo(ts + 2 * STATUS_TTL_MS);
  const [, text] = StatusStore.all();
  // Return to the real time, since the nodes refuse requests with another one.
  vi.useRealTimers();
  learnTime();
  page.network.faults.clear();
  expect(await postAgain(text)).toBe(true);
  // Only the text was posted again. Its old row is gone, the new one has been sent, and the photo
  // remains failed.
  await expect.poll(readStates).toEqual(['failed', undefined]);
  const [, { ts: newTs }] = StatusStore.all();
  expect(newTs).toBeGreaterThan(text.ts);
  const received = await page.readSwarm(2);
  expect(received.map(({ sigTimestamp }) => Number(sigTimestamp))).toContain(newTs);

  // The user deletes a failed status while it is being posted again.
  StatusStore.setState(newTs, 'failed');
  // Not awaited, so that the deletion below happens while the new status is being stored.
  // `postAgain` then finds the old one gone and deletes the new one, so the text must not come
  // back.
  const isPosted = postAgain(StatusStore.all()[1]);
  deleteMine(newTs);
  await isPosted;
  expect(StatusStore.all().map(({ kind }) => kind)).toEqual(['image']);
}, 60_000);

test('gives a photo status the time at which it was uploaded, so that contacts see it for a whole day', async () => {
  const author = page.us;
  // Dated an hour back, as if the upload had been delayed that long. The job must replace this
  // time by one that is not before `start`.
  const ts = NetworkTime.now() - DURATION.HOURS;
  const file = await writePhoto(author, ts, new Uint8Array([1]));
  await StatusStore.insertOurs({ author, ts, kind: 'image', file });
  const start = NetworkTime.now();
  // In the page, the runtime answers this request.
  const fetchOther = globalThis.fetch;
  // Node can't fetch a path without a host, so the stored file is returned as it is, still
  // encrypted, for `readPhoto` to decrypt.
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, options) => {
    const isPhoto = String(url).startsWith('/user-data/');
    return isPhoto ? new Response(await readFile(file)) : fetchOther(url, options);
  });
  onTestFinished(() => fetch.mockRestore());
  await addStatusJob(new StatusPhotoJob({ ts, contentType: 'image/jpeg', width: 1, height: 1 }));
  await expect.poll(() => StatusStore.all().map(({ state }) => state)).toEqual([undefined]);
  const [{ ts: newTs }] = StatusStore.all();
  expect(newTs).toBeGreaterThanOrEqual(start);
  const received = await page.readSwarm(2);
  expect(received.map(({ sigTimestamp }) => Number(sigTimestamp))).toContain(newTs);
  // The photo has to move along with the new time, because `readPhoto` and `deletePhoto` find it
  // by author and time.
  await expect.poll(() => readdir(folder)).toEqual([`${author}_${newTs}`]);
});

test('sends a status with its stored time even if the clock was wrong, because read receipts refer to this time', async () => {
  travelTo(Date.now() + DURATION.HOURS);
  // Discards the offsets that `travelTo` has just set, so the status is dated by a computer clock
  // that is an hour fast.
  NetworkTime.reset();
  await postText({ text: 'Early', textStyle: 1 });
  const [{ ts }] = StatusStore.all();
  await expect.poll(() => StatusStore.all()[0].state).toBeUndefined();
  const received = await page.readSwarm(2);
  // If the message carried a corrected time, the receipts of contacts would name a time that
  // `StatusStore.isMine` doesn't know.
  expect(received.map(({ sigTimestamp }) => Number(sigTimestamp))).toContain(ts);
});

test('counts each viewer of a status once, and sends its author at most one read receipt', async () => {
  await postText({ text: 'Look', textStyle: 1 });
  const [{ ts }] = StatusStore.all();
  // Two receipts from the same friend differ in their own time but name the same status. The one
  // from account 3 is dropped, since that account is not accepted.
  for (const at of [1, 2]) await onStatusMessage(friend, ts + at, writeReceipt(ts));
  await onStatusMessage(await page.makeId(3), ts, writeReceipt(ts));
  expect(StatusStore.all()[0].viewers).toMatchObject([{ who: friend }]);

  // Accepted after the status was posted, so account 9 is not among its recipients and its swarm
  // will hold nothing but receipts.
  const author = await accept(9);
  await expect.poll(() => bodiesOf(9)).toEqual([]);
  // The first status is viewed with read receipts disabled, the second with them enabled. Just the
  // second, dated `ts + 1`, may lead to a receipt.
  for (const [index, isTold] of [false, true].entries()) {
    await Storage.put(SettingsKey.settingsReadReceipt, isTold);
    await onStatusMessage(author, ts + index, writeText('Seen?'));
    const row = StatusStore.all().find(one => one.author === author && one.ts === ts + index)!;
    markViewed(row);
    // The same row is passed again, so it is the store that has to remember the first view.
    markViewed(row);
  }
  await expect.poll(() => bodiesOf(9), { timeout: 20_000 }).toEqual([writeReceipt(ts + 1)]);
});

/** Returns the address, key and size of the photo. */
async function uploadPhoto() {
  const data = new TextEncoder().encode('a photo');
  const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
    allowLarge: false,
    seed: page.secretKey.slice(0, 32),
    data,
    domain: 'attachment',
  });
  const { fileUrl } = (await uploadFileToFsWithOnionV4(encryptedData))!;
  // The size is that of the photo before encryption, here 7 bytes.
  return [fileUrl, encryptionKey, data.length] as const;
}

test('sends a read receipt even if the user viewed the status while the jobs of the last run were being loaded', async () => {
  // A new runner has not loaded its jobs yet, so `addStatusJob` waits for `loaded` until
  // `startJobRunners` is called below.
  runners.statusSendRunner = new PersistedJobRunner('StatusSendJob', 4);
  await Storage.put(SettingsKey.settingsReadReceipt, true);
  const ts = Date.now();
  await onStatusMessage(friend, ts, writeText('Early bird'));
  markViewed(StatusStore.all()[0]);
  await startJobRunners();
  // The swarm of account 2 still holds messages from earlier tests, so the receipt is looked for
  // among them.
  await expect.poll(() => bodiesOf(2)).toContain(writeReceipt(ts));
});

test('removes the statuses and photos of a deleted contact, and no others', async () => {
  const other = await page.makeId(4);
  const base = { kind: 'image', viewed: false, mine: false } as const;
  for (const author of [friend, other]) {
    const ts = Date.now();
    await writePhoto(author, ts, new Uint8Array([1, 2, 3]));
    // Inserted directly, without `onStatusMessage`, so that no download takes part.
    StatusStore.insert({ ...base, author, ts });
  }
  // The event alone must cause the removal of rows and files. The files go later than the rows,
  // hence the poll.
  tell('contactDeleted', friend);
  expect(StatusStore.all().map(({ author }) => author)).toEqual([other]);
  await expect.poll(() => readdir(folder)).toEqual([expect.stringContaining(other)]);
});
