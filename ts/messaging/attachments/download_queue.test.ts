/*
 * Runs the download queue in a messenger connected to a test network, from a received message to
 * the stored files. The tests upload files, let a message with their pointers arrive, disturb the
 * server, the database or the message, and poll until the expected state is reached. They share
 * one page, database and queue, so they compare counts with those taken earlier, and faults and
 * mocks are removed after each test. Pauses after a failure last at least five seconds, so tests
 * that need another attempt restart the queue, call its timer or report that the network is back.
 */
import { randomBytes } from 'node:crypto';
import { readdirSync } from 'node:fs';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { Fault } from '../../../devnet/faults';
import { Data } from '../../data/data';
import { publishIsOnline } from '../../network/onions/network_status';
import { DURATION } from '../../util/constants';
import { sleepFor } from '../../util/promise';
import { uploadFileToRoomTolvan3 } from '../communities/requests/post';
import { OpenGroupData } from '../communities/rooms';
import { ConvoHub } from '../conversations/registry';
import { createPublicMessageSentFromNotUs } from '../messages/create_message';
import { StoredMessages } from '../messages/stored_messages';
import { connectMessenger } from '../testing/connect_messenger';
import { AttachmentDownloads, queueAttachmentDownloads } from './download_queue';
import { readAttachmentData } from './stored_files';
import { uploadAttachmentsToFileServer } from './upload';

const FRIEND = 2;
const STRANGER = 3;

let page: Awaited<ReturnType<typeof connectMessenger>>;

// The friend must be trusted before the first message arrives, because `runDownloadJob` drops
// downloads of senders who aren't.
beforeAll(async () => {
  page = await connectMessenger();
  await Data.generateAttachmentKeyIfEmpty();
  const friend = await ConvoHub.use().getOrCreateAndWait(await page.makeId(FRIEND), 'private');
  friend.setIsTrustedForAttachmentDownload(true);
  await AttachmentDownloads.start();
});
// This also runs after a failed test, so its faults and mocks don't disturb the next one.
afterEach(() => {
  vi.restoreAllMocks();
  page.network.faults.clear();
});
afterAll(async () => {
  AttachmentDownloads.stop();
  await page.end();
});

/**
 * The content is random, so that a file stored in the wrong place is noticed.
 */
const makeFiles = (...lengths: number[]) =>
  lengths.map(length => ({ data: new Uint8Array(randomBytes(length)), size: length }));

/**
 * Receives a message with two links and some attachments, and returns its id. The first of `files` is the
 * picture in the preview of the second link. The others are the attachments.
 */
async function receive(
  author: number,
  files: ReturnType<typeof makeFiles>,
  { changes = {}, fault = {} }: { changes?: object; fault?: Partial<Fault> } = {},
) {
  // The upload goes to the same server, so it must be finished before the fault is added.
  const [image, ...attachments] = await uploadAttachmentsToFileServer(files);
  page.network.faults.add({ at: page.network.deployment.FILE_SERVER_HOST, ...fault });
  const urls = ['https://example.org/a', 'https://example.org/b'];
  await page.write(author, {
    body: urls.join(' '),
    preview: [
      { url: urls[0], title: 'a' },
      { url: urls[1], image },
    ],
    attachments: attachments.map(pointer => ({ ...pointer, ...changes })),
  });
  await page.poll();
  const conversationId = await page.makeId(author);
  return (await StoredMessages.getLastMessagesByConversation({ conversationId, limit: 1 }))[0].id;
}

const read = async (id: string) => (await StoredMessages.getMessageById(id))!;
const readFiles = async (id: string) => (await read(id)).getAttachments() ?? [];
/**
 * Counts the requests of the whole run, so tests must subtract an earlier count.
 */
const countDownloads = () =>
  page.network.requests.filter(({ what }) => what.startsWith('GET /file')).length;
/**
 * The recursive list contains folders too. The limit on the length keeps just the long names of
 * stored files.
 */
const listStoredFiles = () =>
  readdirSync(path.join(page.database.userDataPath, 'attachments.noindex'), { recursive: true })
    .map(String)
    .filter(name => name.length > 60);

test('stores each file with the right attachment, even if the message changes during the downloads', async () => {
  const files = makeFiles(50, 100, 200_000, 300, 400, 500);
  const id = await receive(FRIEND, files);
  // These commits write the same record as the finished downloads do, so either side could
  // overwrite the other's changes.
  for (let round = 0; round < 30; round++) {
    const message = await read(id);
    message.set({ read_by: [String(round)] });
    await message.commit();
  }
  await expect.poll(async () => (await readFiles(id)).every(file => file.path)).toBe(true);
  await expect.poll(async () => (await read(id)).getPreview()?.[1].image?.path).toBeTruthy();
  const message = await read(id);
  // Has the same order as `files`, where the preview's picture comes first, so that the indexes
  // match below.
  const stored = [message.getPreview()![1].image!, ...message.getAttachments()!];
  for (const [index, file] of stored.entries()) {
    expect(file.size).toBe(files[index].size);
    expect(file.pending).toBeFalsy();
    expect(file).not.toHaveProperty('key');
    expect(Buffer.compare(await readAttachmentData(file.path!), files[index].data)).toBe(0);
  }
  // The first link came without a picture. One here would mean that the picture was stored at the
  // wrong index.
  expect(message.getPreview()![0]).not.toHaveProperty('image');
  // The value of the last round must survive. An older one would mean that a download had written
  // back an outdated message.
  expect(message.get('read_by')).toEqual(['29']);
});

test('downloads the files of a message one after the other', async () => {
  const before = countDownloads();
  let answer = () => {};
  // The server holds back its answer until the test calls `answer`.
  const until = new Promise<void>(resolve => {
    answer = resolve;
  });
  const id = await receive(FRIEND, makeFiles(1, 10, 20, 30), { fault: { until } });
  await expect.poll(countDownloads).toBe(before + 1);
  // The message has four files, one picture and three attachments. The one being downloaded is
  // marked as pending and not listed, so three are left.
  expect(await Data.getNextAttachmentDownloadJobs(10)).toHaveLength(3);
  answer();
  await expect.poll(async () => (await readFiles(id)).every(file => file.path)).toBe(true);
});

/** Restarts the queue until the check passes, since failed downloads wait before the next attempt. */
const pollWithStarts = (check: () => Promise<unknown>) =>
  expect.poll(
    async () => {
      await AttachmentDownloads.start();
      return check();
    },
    { timeout: 5000 },
  );

test('repeats a download while the file server is unavailable', async () => {
  const before = countDownloads();
  const id = await receive(FRIEND, makeFiles(1, 10), { fault: { status: 503 } });
  // Invalid files are given up after three attempts, which would make six requests for these two
  // files. More than ten show that a 503 doesn't count as such an attempt.
  await pollWithStarts(async () => countDownloads() - before).toBeGreaterThan(10);
  // Giving up would have removed the key, without which the file can't be decrypted later.
  expect((await readFiles(id))[0]).toMatchObject({ key: expect.any(String) });
  page.network.faults.clear();
  await pollWithStarts(async () => (await readFiles(id))[0].path).toBeTruthy();
});

test('starts waiting downloads as soon as the network is back', async () => {
  publishIsOnline(true);
  const saved = vi.spyOn(Data, 'saveAttachmentDownloadJob');
  const id = await receive(FRIEND, makeFiles(1, 10), { fault: { status: 503 } });
  // Both downloads, of the picture and the attachment, must have failed and been saved again with
  // a later time.
  await expect
    .poll(() => saved.mock.calls.filter(([job]) => job.timestamp > Date.now()))
    .toHaveLength(2);
  publishIsOnline(false);
  page.network.faults.clear();
  // Moves both jobs half an hour ahead, so that their own pauses can't end during the test and
  // only the returning network can start them.
  for (const [job] of saved.mock.calls.slice(-2)) {
    await Data.saveAttachmentDownloadJob({ ...job, timestamp: Date.now() + DURATION.HOURS / 2 });
  }
  publishIsOnline(true);
  await expect.poll(async () => (await readFiles(id))[0].path).toBeTruthy();
});

test('does not start a download again and again while the database cannot store anything', async () => {
  // `runDownloadJob` makes this call first and outside its error handling, so the failure reaches
  // the queue without a new time being saved for the job.
  const begin = vi.spyOn(Data, 'setAttachmentDownloadJobPending').mockImplementation(async () => {
    await sleepFor(0);
    throw new Error('the disk is full');
  });
  const id = await receive(FRIEND, makeFiles(1, 10));
  await expect.poll(() => begin.mock.calls.length).toBeGreaterThan(0);
  const rounds = 100;
  // Each round lets timers and the database take a turn. A queue that retried without a pause
  // would start about once per round, far above the limit of 50.
  for (let round = 0; round < rounds; round++) {
    await sleepFor(0);
    await Data.getNextAttachmentDownloadJobs(1);
  }
  // On a busy machine, the retries of earlier tests also start the downloads a few times.
  expect(begin.mock.calls.length).toBeLessThan(rounds / 2);
  begin.mockRestore();
  await pollWithStarts(async () => (await readFiles(id))[0].path).toBeTruthy();
});

test('repeats a failed download even if the database was full when it failed', async () => {
  // The queue must be started anew while `setInterval` is watched, because the test needs the
  // function that the queue gives to its timer.
  AttachmentDownloads.stop();
  const setTimer = vi.spyOn(globalThis, 'setInterval');
  await AttachmentDownloads.start();
  const [[tick]] = setTimer.mock.calls;
  setTimer.mockRestore();
  const { saveAttachmentDownloadJob } = Data;
  let failures = 0;
  const save = vi.spyOn(Data, 'saveAttachmentDownloadJob').mockImplementation(async job => {
    // Jobs that are due now are stored as usual, so the downloads get queued. Only saving a later
    // attempt fails, which leaves the job marked as pending.
    if (job.timestamp <= Date.now()) return saveAttachmentDownloadJob(job);
    failures += 1;
    throw new Error('the disk is full');
  });
  const id = await receive(FRIEND, makeFiles(1, 10), { fault: { status: 503 } });
  await expect.poll(() => failures).toBe(2);
  save.mockRestore();
  page.network.faults.clear();
  // Calls the timer's function directly instead of waiting for the interval.
  (tick as () => void)();
  await expect.poll(async () => (await readFiles(id))[0].path).toBeTruthy();
});

test('after a restart, downloads the files of a message whose downloads had not been queued', async () => {
  const save = vi.spyOn(Data, 'saveAttachmentDownloadJob').mockRejectedValue(new Error('killed'));
  const id = await receive(FRIEND, makeFiles(1, 10));
  await expect.poll(() => save.mock.calls.length).toBeGreaterThan(0);
  save.mockRestore();
  const before = countDownloads();
  // Two starts at the same time must not queue the files twice. The two requests expected below
  // are for the picture and the attachment.
  await Promise.all([AttachmentDownloads.start(), AttachmentDownloads.start()]);
  await expect.poll(async () => (await readFiles(id))[0].path).toBeTruthy();
  await expect.poll(async () => (await read(id)).getPreview()?.[1].image?.path).toBeTruthy();
  expect(countDownloads()).toBe(before + 2);
  expect(await Data.getMessagesWithUnqueuedFiles(1000)).toEqual([]);
});

test('gives up a download at once if the file is gone, and after three attempts if it cannot be decrypted', async () => {
  const url = `http://${page.network.deployment.FILE_SERVER_HOST}/file/gone#d`;
  // `changes` applies to the attachments only, so the preview's picture can still be downloaded.
  const lost = await receive(FRIEND, makeFiles(1, 10), { changes: { url } });
  await expect.poll(async () => (await readFiles(lost))[0].error).toBeTruthy();

  const id = await receive(FRIEND, makeFiles(1, 10), { changes: { key: new Uint8Array(32) } });
  const [{ url: brokenUrl }] = await readFiles(id);
  await pollWithStarts(async () => (await readFiles(id))[0].error).toBeTruthy();
  expect((await readFiles(id))[0]).not.toHaveProperty('key');
  const what = `GET ${new URL(brokenUrl!).pathname}`;
  // The first two failures are each followed by a pause from `RETRY_DELAYS`. The third exceeds its
  // length of 2, so the job ends.
  expect(page.network.requests.filter(request => request.what === what)).toHaveLength(3);
});

test('does not repeat the download of a file that is too large', async () => {
  const at = page.network.deployment.FILE_SERVER_HOST;
  const what = 'GET /file/large';
  // `on` limits the fault to this path, so the preview's picture is answered normally.
  page.network.faults.add({ at, on: what, status: 200, body: 'x'.repeat(34_000_000) });
  const url = `http://${at}/file/large#d`;
  const id = await receive(FRIEND, makeFiles(1, 10), { changes: { url } });
  await expect.poll(async () => (await readFiles(id))[0].error).toBeTruthy();
  // The next file of the message is downloaded after it.
  await expect.poll(async () => (await read(id)).getPreview()?.[1].image?.path).toBeTruthy();
  expect(page.network.requests.filter(request => request.what === what)).toHaveLength(1);
});

test('downloads no files of strangers until they are trusted', async () => {
  const before = countDownloads();
  const id = await receive(STRANGER, makeFiles(1, 10));
  await AttachmentDownloads.start();
  const message = await read(id);
  const [file] = message.getAttachments()!;
  expect(file).not.toHaveProperty('downloadJobId');
  // While a file is pending, the screen shows a spinner instead of the button that downloads it.
  expect(file.pending).toBeFalsy();
  expect(message.getPreview()![1].image).toBeFalsy();
  expect(countDownloads()).toBe(before);

  const stranger = ConvoHub.use().getOrThrow(await page.makeId(STRANGER));
  stranger.setIsTrustedForAttachmentDownload(true);
  // A double click must not download the file twice.
  await Promise.all([1, 2].map(() => queueAttachmentDownloads(message, stranger)));
  await expect.poll(async () => (await readFiles(id))[0].path).toBeTruthy();
  // A duplicate job would be listed here until its turn came, so wait before counting the
  // requests.
  await expect.poll(() => Data.getNextAttachmentDownloadJobs(1)).toEqual([]);
  // Only the attachment is fetched, because the preview has no picture, as checked above.
  expect(countDownloads()).toBe(before + 1);
});

test('leaves no file behind if the message is deleted during the download', async () => {
  const before = listStoredFiles();
  const downloadsBefore = countDownloads();
  let answer = () => {};
  const until = new Promise<void>(resolve => {
    answer = resolve;
  });
  const id = await receive(FRIEND, makeFiles(1, 10), { fault: { until } });
  await expect.poll(countDownloads).toBeGreaterThan(downloadsBefore);
  // The server is still holding back the file, so the record disappears between the start of the
  // download and its end.
  await Data.removeMessage(id);
  answer();
  await expect.poll(() => Data.getNextAttachmentDownloadJobs(1)).toEqual([]);
  // The job stores the file before it learns that the message is gone, so it has to delete the
  // file again.
  expect(listStoredFiles()).toEqual(before);
});

test('downloads the files of a friend while a community server does not send any', async () => {
  const { communities, deployment, faults } = page.network;
  const { url: serverUrl, key: serverPublicKey } = communities;
  const conversationId = `${serverUrl}/lounge`;
  const server = { serverUrl, serverPublicKey, capabilities: ['blind'] };
  const room = { ...server, roomId: 'lounge', conversationId };
  // The download looks up the room by its server and id, and throws if it isn't stored.
  await OpenGroupData.saveV2OpenGroupRoom(room);
  const lounge = await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  const post = createPublicMessageSentFromNotUs({
    conversationId,
    serverId: 1,
    serverTimestamp: Date.now(),
    sender: await page.makeId(STRANGER),
  });
  // Uploading uses the community server too, so it must be finished before that server is held up.
  // `Promise.all` keeps the order, so `index + 1` below is the size of each file.
  const files = await Promise.all(
    [1, 2, 3, 4].map(size => uploadFileToRoomTolvan3(new Uint8Array(size).fill(7), room)),
  );
  post.setAttachments(files.map((file, index) => ({ url: file?.fileUrl, size: index + 1 })));
  await post.commit();
  const release = faults.hold({ at: deployment.TOLVAN_DOMAIN });
  await queueAttachmentDownloads(post, lounge);
  const id = await receive(FRIEND, makeFiles(1, 10));
  await expect.poll(async () => (await readFiles(id))[0].path).toBeTruthy();
  release();
  // The files of the community were only delayed, and must arrive once its server answers.
  await expect.poll(async () => (await readFiles(post.id)).every(file => file.path)).toBe(true);
});
