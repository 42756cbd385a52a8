/** Adds files to a composer, whether they were chosen, pasted, dropped or taken with the camera. */
import { GoogleChrome, MIME } from '../../../../messaging/attachments/content_types';
import {
  getAudioDuration,
  getVideoDuration,
  makeVideoScreenshot,
} from '../../../../messaging/attachments/media_files';
import { autoScaleFile } from '../../../../messaging/attachments/new_attachment';
import {
  arrayBufferToObjectURL,
  makeImageThumbnailBuffer,
  THUMBNAIL_CONTENT_TYPE,
} from '../../../../messaging/attachments/thumbnails';
import { listen } from '../../../../shared/events';
import { ToastUtils } from '../../../../shared/notices';
import { dispatch, getState } from '../../../../store/page_store';
import { removeStagedAttachments } from '../../../../store/staged_attachments/remove';
import {
  addStagedAttachmentsInConversation,
  getWaitingAttachments,
  type StagedAttachment,
} from '../../../../store/staged_attachments/slice';
import { MAX_ATTACHMENT_FILESIZE_BYTES } from '../../../../util/constants';
import { formatFileSize } from '../../../../util/file_size';
import { JobQueues } from '../../../../util/job_queue';
import { log } from '../../../../util/logger';
import { uuidV4 } from '../../../../util/uuid';

const MOST_FILES = 32;

type Preview = Pick<StagedAttachment, 'duration' | 'url' | 'videoUrl'>;

const stagingQueues = new JobQueues();
/** How many times each composer was emptied. Files that were still being read at that time are not added. */
const removals = new Map<string, number>();
/** How many files each composer has refused. */
const refusals = new Map<string, number>();

const count = (counts: Map<string, number>, key: string) => counts.get(key) ?? 0;
const increase = (counts: Map<string, number>, key: string) =>
  void counts.set(key, count(counts, key) + 1);

/**
 * Adds files to the composer, one after the other. If one is refused, the user is told why, and the others
 * are still added.
 */
export function stageFiles(conversationKey: string, files: File[]): Promise<void> {
  const removalsBefore = count(removals, conversationKey);
  const isWanted = () => count(removals, conversationKey) === removalsBefore;
  return stagingQueues.of(conversationKey).add(async () => {
    for (const file of files) {
      if (isWanted()) await maybeAddAttachment(conversationKey, file, isWanted);
    }
  });
}

/** Removes the files of the next message, also those that are still being read. */
export function removeWaitingFiles(conversationKey: string): void {
  increase(removals, conversationKey);
  const waiting = getWaitingAttachments(getState()!, conversationKey);
  removeStagedAttachments(
    conversationKey,
    waiting.map(one => one.stagedAttachmentId),
  );
}

// The store removes the files of deleted chats, but only those that have been read.
listen('chatDeleted', key => increase(removals, key));

/**
 * Waits until all files chosen so far are in the composer, then calls `take`. `isComplete` is false if one of
 * them was refused in the meantime. Files chosen later are added after that.
 */
export function finishStaging(
  conversationKey: string,
  take: (isComplete: boolean) => void,
): Promise<void> {
  const refusalsBefore = count(refusals, conversationKey);
  return stagingQueues
    .of(conversationKey)
    .add(async () => take(count(refusals, conversationKey) === refusalsBefore));
}

async function maybeAddAttachment(
  conversationKey: string,
  chosen: File,
  isWanted: () => boolean,
): Promise<void> {
  const file = hasRoomFor(conversationKey, chosen) && (await readFile(chosen));
  if (!file) {
    increase(refusals, conversationKey);
    return;
  }
  const attachment: StagedAttachment = {
    stagedAttachmentId: uuidV4(),
    file,
    size: file.size,
    contentType: file.type,
    fileName: file.name,
    isVoiceMessage: false,
    fileSize: null,
    screenshot: null,
    thumbnail: null,
    ...(await makePreview(file)),
  };
  if (!isWanted()) return;
  const newAttachments = [attachment];
  dispatch(addStagedAttachmentsInConversation({ conversationKey, newAttachments }));
}

/**
 * Returns true if the file can be added to the next message, else tells the user why not. A message can have
 * several pictures and videos, or one file of another type.
 */
function hasRoomFor(conversationKey: string, file: File): boolean {
  const staged = getWaitingAttachments(getState()!, conversationKey);
  const isOther = (type: string) => !MIME.isImage(type) && !MIME.isVideo(type);
  if (staged.length >= MOST_FILES) {
    ToastUtils.pushMaximumAttachmentsError();
    return false;
  }
  const types = [...staged.map(one => one.contentType), file.type];
  if (staged.length > 0 && types.some(isOther)) {
    ToastUtils.pushAttachmentsErrorTypes();
    return false;
  }
  return true;
}

/**
 * Returns a copy of the file, because the browser refuses to read a file that has changed since it was
 * chosen. If the file can't be sent, tells the user and returns null.
 */
async function readFile(file: File): Promise<File | null> {
  try {
    // Throws if the file is a folder.
    await file.slice(0, 1).arrayBuffer();
    if (file.size === 0) throw new Error(`${file.name} (${formatFileSize(0)})`);
    const size = (await autoScaleFile(file))?.size ?? file.size;
    if (size <= MAX_ATTACHMENT_FILESIZE_BYTES) {
      const { name, type, lastModified } = file;
      return new File([await file.arrayBuffer()], name, { type, lastModified });
    }
    ToastUtils.pushFileSizeErrorAsByte();
  } catch (error) {
    log.error('Error ensuring that image is properly sized:', error);
    ToastUtils.pushLoadAttachmentFailure((error as Error).message);
  }
  return null;
}

/** Creates the preview of a file. Returns an empty one if that fails, so that the file can still be sent. */
async function makePreview(file: File): Promise<Preview> {
  try {
    if (GoogleChrome.isImageTypeSupported(file.type)) return await renderImagePreview(file);
    if (GoogleChrome.isVideoTypeSupported(file.type)) return await renderVideoPreview(file);
    if (MIME.isAudio(file.type)) return { url: '', duration: await measureSound(file) };
  } catch (error) {
    log.error(`Was unable to generate thumbnail for file type ${file.type}`, error);
  }
  return { url: '' };
}

async function renderImagePreview(file: File): Promise<Preview> {
  const objectUrl = URL.createObjectURL(file);
  if (!MIME.isJPEG(file.type)) return { url: objectUrl };
  try {
    const data = await makeImageThumbnailBuffer({ objectUrl, contentType: file.type });
    return { url: arrayBufferToObjectURL({ data, type: THUMBNAIL_CONTENT_TYPE }) };
  } finally {
    URL.revokeObjectURL(objectUrl);
  }
}

async function renderVideoPreview(file: File): Promise<Preview> {
  const objectUrl = URL.createObjectURL(file);
  try {
    const still = await makeVideoScreenshot({ objectUrl, contentType: THUMBNAIL_CONTENT_TYPE });
    const duration = await getVideoDuration({ objectUrl, contentType: file.type });
    return { url: URL.createObjectURL(still), videoUrl: objectUrl, duration };
  } catch (error) {
    URL.revokeObjectURL(objectUrl);
    throw error;
  }
}

async function measureSound(file: File): Promise<string> {
  const objectUrl = URL.createObjectURL(file);
  try {
    return await getAudioDuration({ objectUrl, contentType: file.type });
  } finally {
    URL.revokeObjectURL(objectUrl);
  }
}
