/** Runs one attempt to download a file of a message, and stores its result. */
import { Data } from '../../data/data';
import { isFileUnavailable } from '../../network/network_errors';
import type { AttachmentDownloadJob, AttachmentType } from '../../shared/attachment_records';
import { DURATION, TTL_DEFAULT } from '../../util/constants';
import { log } from '../../util/logger';
import { readExpiryClock } from '../disappearing/expiry_clock';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { getAttachmentMetadata } from './attachment';
import { changeMessageFiles } from './change_message_files';
import { downloadAttachmentFs, downloadAttachmentTolvanV3, UnusableFileError } from './download';
import { deleteExternalMessageFiles } from './external_files';
import { processNewAttachment } from './new_attachment';

/** If a downloaded file is invalid, it is downloaded again after each of these pauses, and then given up. */
const RETRY_DELAYS = [30 * DURATION.SECONDS, 30 * DURATION.MINUTES];
/**
 * After other failures, the pause is as long as the time since the download was queued, but within these
 * limits. So the pauses become longer and longer.
 */
const SHORTEST_DELAY = 5 * DURATION.SECONDS;
const LONGEST_DELAY = 30 * DURATION.MINUTES;

/**
 * Tries to download a file. Returns the time until the next attempt, if there is one. Rejects if the database
 * can't store the result. Then the job runs again later.
 */
export async function runDownloadJob(job: AttachmentDownloadJob): Promise<number | undefined> {
  await Data.setAttachmentDownloadJobPending(job.id, true);
  return fetchFile(job).catch(error => handleFailure(job, error as Error));
}

async function fetchFile(job: AttachmentDownloadJob): Promise<undefined> {
  const message = await StoredMessages.getMessageById(job.messageId, true);
  if (message?.isTrustedForAttachmentDownload()) {
    const downloaded = await download(job);
    if (!downloaded.contentType) log.warn('incoming attachment has no contentType');
    const stored = await processNewAttachment(downloaded);
    const isUsed = await putIntoMessage(job, { ...stored, pending: false });
    if (!isUsed) await deleteExternalMessageFiles({ attachments: [stored] });
  } else {
    log.info(
      `dropping a download: message ${job.messageId} was deleted, or its sender is not trusted`,
    );
  }
  await Data.removeAttachmentDownloadJob(job.id);
}

function download({ attachment, isOpenGroupV2, openGroupV2Details }: AttachmentDownloadJob) {
  const pointer = { ...attachment, url: attachment.url ?? '' };
  if (!isOpenGroupV2) return downloadAttachmentFs(pointer);
  if (!openGroupV2Details) throw new UnusableFileError('the room of the file is unknown');
  return downloadAttachmentTolvanV3(pointer, openGroupV2Details);
}

/**
 * Schedules the next attempt or gives up. Network errors don't count as attempts: the download is repeated as
 * long as the server keeps the file, which is two weeks.
 */
async function handleFailure(
  job: AttachmentDownloadJob,
  error: Error,
): Promise<number | undefined> {
  const attempts = job.attempts + (error instanceof UnusableFileError ? 1 : 0);
  const age = readExpiryClock() - (job.queuedAt ?? job.timestamp);
  const isUseless = isFileUnavailable(error);
  log.warn(
    `the download for message ${job.messageId} failed (file invalid ${attempts} times):`,
    error,
  );
  if (isUseless || attempts > RETRY_DELAYS.length || age > TTL_DEFAULT.CONTENT_MESSAGE) {
    const { key, digest, id, ...rest } = job.attachment;
    await putIntoMessage(job, { ...rest, error: true, pending: false });
    await Data.removeAttachmentDownloadJob(job.id);
    return;
  }
  const delay =
    attempts > job.attempts
      ? RETRY_DELAYS[job.attempts]
      : Math.min(Math.max(age, SHORTEST_DELAY), LONGEST_DELAY);
  await Data.saveAttachmentDownloadJob({
    ...job,
    attempts,
    pending: 0,
    timestamp: Date.now() + delay,
  });
  return delay;
}

/**
 * Updates an attachment or a preview in its message after the download. Returns false if the message no
 * longer contains it, or already has its file.
 */
async function putIntoMessage(
  { type, index, messageId }: AttachmentDownloadJob,
  file: AttachmentType,
): Promise<boolean> {
  let isUsed = false;
  const isStored = await changeMessageFiles(messageId, message => {
    isUsed =
      type === 'attachment'
        ? putAttachment(message, index, file)
        : putPreview(message, index, file);
    message.set(getAttachmentMetadata(message.attributes));
  });
  return isStored && isUsed;
}

function putAttachment(message: MessageModel, index: number, file: AttachmentType): boolean {
  const attachments = message.getAttachments() ?? [];
  if (!attachments[index] || attachments[index].path) return false;
  message.setAttachments(attachments.with(index, file));
  return true;
}

/**
 * Adds the downloaded picture to a link preview. If the download has failed, removes the picture from the
 * preview.
 */
function putPreview(message: MessageModel, index: number, file: AttachmentType): boolean {
  const previews = message.getPreview() ?? [];
  const { image, ...preview } = previews[index] ?? {};
  if (!previews[index] || image?.path) return false;
  message.setPreview(previews.with(index, file.path ? { ...preview, image: file } : preview));
  return true;
}
