/*
 * Runs the picture jobs against a simulated network, a real image worker and a database, and
 * checks what ends up in the conversation and on the file server. Our own pictures go through
 * `choose`, while `meet` gives a contact a picture that has been announced but not yet downloaded.
 * Most tests then run a job directly with `runJob`, so that they see its result without the delays
 * of a runner. The page and its network are shared by the tests, so each test uses contact numbers
 * of its own, and faults and the clock are reset after each one.
 */
import { createCipheriv, randomBytes } from 'node:crypto';
import path from 'node:path';
import sharp from 'sharp';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { attachmentFolder } from '../../data/attachment_folder';
import { Data } from '../../data/data';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import { serveImageWorker } from '../../webworker/workers/node/image/serve_image_worker';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { readAttachmentData, writeNewAttachmentData } from '../attachments/stored_files';
import { ConvoHub } from '../conversations/registry';
import { uploadAndSetOurAvatarShared } from '../profiles/our_avatar';
import {
  VessaProfileSetAvatarBeforeDownloadPrivate,
  VessaProfileSetAvatarDownloadedAny,
} from '../profiles/profile_changes';
import { connectConversations } from '../testing/connect_conversations';
import { AvatarDownload } from './avatar_download';
import { AvatarMigrate } from './avatar_migration';
import { AvatarReupload } from './avatar_renewal';
import { RunJobResult } from './job';
import { runners } from './runner';

const { Success, PermanentFailure, RetryJobIfPossible } = RunJobResult;

const page = share(connectConversations, 'end');
/**
 * Grows with each call of `meet`, so that a second picture for the same contact is dated later
 * than the first.
 */
let profileTime = 0;

beforeAll(async () => {
  await Data.generateAttachmentKeyIfEmpty();
  serveImageWorker(page.database.main, path.resolve('dist/node/image_worker.mjs'));
  await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
});
afterEach(() => {
  // A fault that stayed active, such as status 500 from the file server, would make the uploads of
  // the next test fail.
  page.network.faults.clear();
  vi.useRealTimers();
});

/**
 * One plain colour fills the picture, so it can still be recognised after it was scaled down and
 * encoded again.
 */
const draw = async (background: string, side = 700) =>
  new Uint8Array(
    await sharp({ create: { width: side, height: side, channels: 3, background } })
      .png()
      .toBuffer(),
  );

const choose = async (decryptedAvatarData: Uint8Array) =>
  (await uploadAndSetOurAvatarShared({ decryptedAvatarData, context: 'uploadNewAvatar' })) as {
    avatarPointer: string;
    profileKey: string;
  };
const upload = async (background: string) => choose(await draw(background));

/**
 * Returns 'r', 'g' or 'b' for the channel that dominates the stored picture, or undefined if there
 * is no picture. sharp sorts colours into coarse bins, so pure green comes back as roughly r 8, g
 * 248, b 8. The limit of 200 leaves room for that and for losses by compression.
 */
async function readColour(conversationId: string): Promise<string | undefined> {
  const avatar = ConvoHub.use().get(conversationId)?.getAvatarInProfilePath();
  if (!avatar) return undefined;
  const { dominant } = await sharp(await readAttachmentData(avatar)).stats();
  return Object.keys(dominant).find(name => dominant[name as 'r'] > 200);
}

/** Creates a contact whose profile has this picture. */
async function meet(number: number, avatar: { avatarPointer: string; profileKey: string }) {
  // The same number has to give the same contact, because some tests call `meet` twice to change
  // the picture of one contact.
  const conversationId = await page.makeId(number);
  const convo = await ConvoHub.use().getOrCreateAndWait(conversationId, 'private');
  await new VessaProfileSetAvatarBeforeDownloadPrivate({
    convo,
    displayName: null,
    profileUpdatedAtSeconds: ++profileTime,
    ...avatar,
  }).applyChangesIfNeeded();
  // Makes a new job for each call. The job gets only the conversation's id, so it loads whichever
  // picture the contact has at that moment.
  const download = () => new AvatarDownload.AvatarDownloadJob({ conversationId }).runJob();
  return { conversationId, convo, download };
}

test('keeps the last of three pictures that were chosen in a row, and contacts can download it', async () => {
  // `map(draw)` would not work here: `map` also passes the index, which `draw` would take as the
  // side length, 0 for the first picture. Drawing everything beforehand lets the three uploads
  // start right after each other.
  const pictures = await Promise.all(['#f00', '#0f0', '#00f'].map(colour => draw(colour)));
  // Starts all three without waiting for one to finish. `Promise.all` keeps the order, so
  // `uploads[2]` is the blue one, whichever request ends last.
  const uploads = await Promise.all(pictures.map(choose));
  expect(await readColour(page.accountId)).toBe('b');
  const avatar = uploads[2];
  expect((await UserConfigWrapperActions.getProfilePic()).url).toBe(avatar.avatarPointer);

  const { conversationId, convo, download } = await meet(2, avatar);
  expect(await download()).toBe(Success);
  expect(await readColour(conversationId)).toBe('b');
  const stored = await readAttachmentData(convo.getAvatarInProfilePath()!);
  expect(await sharp(stored).metadata()).toMatchObject({ format: 'webp', width: 200 });
  // A picture without animation needs no second file, so both paths name the same one.
  expect(convo.getFallbackAvatarInProfilePath()).toBe(convo.getAvatarInProfilePath());
});

test('deletes the file of a picture once another one has replaced it', async () => {
  const { convo, download } = await meet(8, await upload('#f00'));
  await download();
  const former = convo.getAvatarInProfilePath()!;
  await meet(8, await upload('#0f0'));
  // The second `meet` only announces the new picture. The former file has to stay until the new
  // one is stored, or the contact would have no picture in between.
  expect(await attachmentFolder.hasFile(former)).toBe(true);
  await download();
  const current = convo.getAvatarInProfilePath()!;
  expect(await Promise.all([former, current].map(attachmentFolder.hasFile))).toEqual([false, true]);
});

test('does not store a downloaded picture if the contact has changed it during the download', async () => {
  const [red, green] = [await upload('#f00'), await upload('#0f0')];
  const { conversationId, convo, download } = await meet(3, red);
  // Holds back the answers of the file server until `answer` is called, which leaves time to
  // change the picture while the download is under way.
  const answer = page.network.faults.hold({ at: page.network.deployment.FILE_SERVER_HOST });
  const downloading = download();
  await meet(3, green);
  answer();
  // The outdated picture is dropped without an error, so the job counts as done and is not
  // repeated.
  expect(await downloading).toBe(Success);
  expect(convo.getAvatarPointer()).toBe(green.avatarPointer);
  // Red was discarded and green has not been downloaded yet.
  expect(await readColour(conversationId)).toBeUndefined();
  await download();
  expect(await readColour(conversationId)).toBe('g');
});

test('retries a download after server errors, but not if the file is gone or the key is wrong', async () => {
  const { avatarPointer, profileKey } = await upload('#f00');
  const key = randomBytes(32);
  const cipher = createCipheriv('aes-256-gcm', key, Buffer.alloc(12));
  // The order of this array matters: `getAuthTag` may only be called after `final`.
  const picture = [cipher.update(await draw('#0f0')), cipher.final(), cipher.getAuthTag()];
  // Builds the encrypted file by hand: 12 bytes of nonce, the ciphertext, then the tag of 16
  // bytes.
  const blob = Buffer.concat([Buffer.alloc(12), ...picture]);
  const older = (await uploadFileToFsWithOnionV4(blob))!.fileUrl.split('#')[0];

  // The first case has a URL without the part after '#' and must still work. The second pairs an
  // existing file with a key that does not belong to it. The third replaces the last part of the
  // path, so that `/file/123#x` would become `/file/gone#x`. Neither of these two can succeed
  // later, so a retry would be pointless.
  const cases = [
    [{ avatarPointer: older, profileKey: key.toString('hex') }, Success],
    [{ avatarPointer, profileKey: key.toString('hex') }, PermanentFailure],
    [{ avatarPointer: avatarPointer.replace(/[^/]+#/, 'gone#'), profileKey }, PermanentFailure],
  ] as const;
  for (const [avatar, result] of cases) {
    expect(await (await meet(4, avatar)).download()).toBe(result);
  }
  // Added only after the uploads, which use the same server. The URL and the key are valid here,
  // so the status 500 is the only reason for the failure.
  page.network.faults.add({ at: page.network.deployment.FILE_SERVER_HOST, status: 500 });
  expect(await (await meet(5, { avatarPointer, profileKey })).download()).toBe(RetryJobIfPossible);
});

test('downloads a new picture at once, even if the download of an earlier one is waiting for its next attempt', async () => {
  const runner = runners.avatarDownloadRunner;
  await runner.loadJobsFromDb({});
  const { conversationId } = await meet(7, await upload('#f00'));
  const later = Date.now() + DURATION.HOURS;
  // This job stands for a download that has failed several times and is not due for another hour.
  await runner.addJob(
    new AvatarDownload.AvatarDownloadJob({
      conversationId,
      currentRetry: 4,
      nextAttemptTimestamp: later,
    }),
  );
  await AvatarDownload.addAvatarDownloadJob({ conversationId });
  // Exactly one job may remain, and it must be due earlier than the waiting one. Skipping the new
  // job as a duplicate would leave the contact without the picture for an hour.
  const [job, ...others] = runner.getScheduledJobs();
  expect(others).toEqual([]);
  expect(job.nextAttemptTimestamp).toBeLessThan(later);
});

test("downloads a stranger's picture only from the default file server, and from others once they are accepted", async () => {
  const runner = runners.avatarDownloadRunner;
  await runner.loadJobsFromDb({});
  const { avatarPointer, profileKey } = await upload('#f00');
  const host = 'stranger.example';
  const url = new URL(avatarPointer);
  // Only the host differs from a valid URL, so the host alone decides the result.
  url.host = host;
  const { conversationId, convo, download } = await meet(9, {
    avatarPointer: url.href,
    profileKey,
  });
  const countRequests = () => page.network.requests.filter(({ to }) => to === host).length;
  expect(await download()).toBe(PermanentFailure);
  // The result alone would not show this: the job has to refuse before it contacts the host, not
  // after a failed request.
  expect(countRequests()).toBe(0);
  await convo.setIsApproved(true);
  const readJobs = () => runner.getScheduledJobs() as { conversationId?: string }[];
  // Polls, because the job that follows the approval may be queued a little after `setIsApproved`
  // returns.
  await expect.poll(readJobs).toContainEqual(expect.objectContaining({ conversationId }));
  // The host does not deliver the file, but now the job tries, and it treats the failure as
  // temporary.
  expect(await download()).toBe(RetryJobIfPossible);
  expect(countRequests()).toBeGreaterThan(0);
});

test("adds the missing copy without animation to a stored profile picture, and keeps a picture that can't be converted", async () => {
  const { convo, conversationId } = await meet(6, await upload('#f00'));
  // Stores the file as the contact's current picture without a still copy, then runs the
  // migration. The URL and the key stay the same, because `storeDownloadedAvatar` drops its result
  // if they differ from those read at the start.
  const migrate = async (file: Uint8Array) => {
    await new VessaProfileSetAvatarDownloadedAny({
      convo,
      displayName: null,
      avatarPath: await writeNewAttachmentData(file),
      fallbackAvatarPath: '',
      avatarPointer: convo.getAvatarPointer()!,
      profileKey: convo.getProfileKeyHex()!,
    }).applyChangesIfNeeded();
    return new AvatarMigrate.AvatarMigrateJob({ conversationId }).runJob();
  };
  // The uploaded picture is red and the stored one green. Finding green afterwards shows that the
  // job converted the stored file and did not download anything.
  expect(await migrate(await draw('#0f0'))).toBe(Success);
  expect(convo.getFallbackAvatarInProfilePath()).toBeTruthy();
  expect(await readColour(conversationId)).toBe('g');
  // Nine zero bytes are not an image, so the conversion throws. The picture must survive that, as
  // the next lines check.
  expect(await migrate(new Uint8Array(9))).toBe(RetryJobIfPossible);
  expect(convo.getAvatarPointer()).toBeTruthy();
  expect(convo.getAvatarInProfilePath()).toBeTruthy();
});

// The limits are 2 hours for extending and 12 days, or 288 hours, for uploading. After 1 hour
// nothing is due. After 72 hours the job asks for an extension, and a refusal has no consequence
// yet. After 312 hours a refusal leads to a new upload.
test.each([
  [1, true, ''],
  [3 * 24, true, 'extend'],
  [3 * 24, false, 'extend'],
  [13 * 24, false, 'extend, upload'],
])(
  'after %i hours (server extends files: %s), sends these requests for our picture: %s',
  async (hours, isWilling, needs) => {
    const { requests, faults } = page.network;
    const { avatarPointer } = await upload('#f00');
    const extend = `POST ${new URL(avatarPointer).pathname}/extend`;
    if (!isWilling) faults.add({ on: extend, status: 500 });
    // Fakes only `Date`. Faked timers would stand still, and requests that depend on them would
    // never finish.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + hours * DURATION.HOURS });
    const before = requests.length;
    const job = new AvatarReupload.AvatarReuploadJob({ conversationId: page.accountId });
    expect(await job.runJob()).toBe(Success);
    const names: Record<string, string> = { [extend]: 'extend', 'POST /file': 'upload' };
    // Leaves out requests that are neither an extension nor an upload, because an empty array adds
    // nothing in `flatMap`.
    const asked = requests.slice(before).flatMap(({ what }) => names[what] ?? []);
    // A refused request may be sent more than once, so repetitions count once. The set keeps the
    // order of first appearance, so this also checks that the extension comes before the upload.
    expect([...new Set(asked)].join(', ')).toBe(needs);
  },
);
