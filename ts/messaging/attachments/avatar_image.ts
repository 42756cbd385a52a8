/** Converts pictures to avatars in WebP or GIF. An animated avatar also gets a still picture. */
import { sanitizeHtmlTags } from '../../localization/locale_tools';
import { ToastUtils } from '../../shared/notices';
import { MAX_ATTACHMENT_FILESIZE_BYTES } from '../../util/constants';
import { isTestIntegration } from '../../util/env_vars';
import { getDataFeatureFlag, getFeatureFlag } from '../../util/feature_flags';
import { removeMetadata } from '../../util/file_metadata/remove_metadata';
import { log } from '../../util/logger';
import type { PictureFile, ProcessedAvatarData } from '../../webworker/image_jobs';
import { ImageProcessor } from '../../webworker/image_worker';
import { MIME } from './content_types';
import { writeNewAttachmentData } from './stored_files';

const EXTENSIONS = ['.png', '.gif', '.jpeg', '.jpg', '.webp'];
const LONGEST_SHOWN_ERROR = 200;

/**
 * Converts a picture to an avatar. Set `planForReupload` for our own pictures and those that we upload, which
 * are stored with more pixels. Set `remoteChange` for pictures that were downloaded.
 */
export async function processAvatarData(
  bytes: Uint8Array,
  planForReupload: boolean,
  remoteChange = false,
): Promise<ProcessedAvatarData> {
  if (bytes.length === 0) throw new Error('processAvatarData: arrayBuffer is empty');
  if (getFeatureFlag('disableImageProcessor')) {
    return { mainAvatarDetails: await processImageFallback(bytes), avatarFallback: null };
  }
  const isOurChoice = planForReupload && !remoteChange;
  const picture = isOurChoice ? removeMetadata(bytes) : bytes;
  const avatar = await ImageProcessor.processAvatarData(picture, planForReupload, remoteChange);
  if (!avatar) throw new Error('processLocalAvatarChange: failed to process avatar');
  if (avatar.mainAvatarDetails.size >= MAX_ATTACHMENT_FILESIZE_BYTES) {
    throw new Error('Provided image is too big after conversion. Please use another image.');
  }
  return avatar;
}

/**
 * Stores an avatar and its copy without animation, and returns their paths. Both are the same if it isn't
 * animated.
 */
export async function storeAvatar({ mainAvatarDetails, avatarFallback }: ProcessedAvatarData) {
  const avatarPath = await writeNewAttachmentData(mainAvatarDetails.outputBuffer);
  const fallbackAvatarPath = avatarFallback
    ? await writeNewAttachmentData(avatarFallback.outputBuffer)
    : avatarPath;
  return { avatarPath, fallbackAvatarPath };
}

/**
 * Lets the user choose a picture. If it can't be used, tells the user and returns null. Rejects if no picture
 * was chosen.
 */
export async function pickFileForAvatar(
  processingCb: (isProcessing: boolean) => void,
): Promise<ProcessedAvatarData | null> {
  const file = isTestIntegration() ? await drawFakeFile() : await pickFile();
  processingCb(true);
  try {
    return await processAvatarData(new Uint8Array(await file.arrayBuffer()), true);
  } catch (error) {
    log.error('pickFileForAvatar failed:', error);
    const [firstLine] = String((error as Error).message ?? '').split('\n');
    const shown = sanitizeHtmlTags(firstLine.slice(0, LONGEST_SHOWN_ERROR));
    ToastUtils.pushToastError(
      'pickFileForAvatar',
      `An error happened while picking/resizing the image: "${shown}"`,
    );
    return null;
  } finally {
    processingCb(false);
  }
}

async function pickFile(): Promise<Blob> {
  const [handle] = await window.showOpenFilePicker({
    types: [{ description: 'Images', accept: { 'image/*': EXTENSIONS } }],
    excludeAcceptAllOption: true,
  });
  return handle.getFile();
}

/** Replaces the chosen file in tests, because they can't use the system's file dialog. */
async function drawFakeFile(): Promise<Blob> {
  const canvas = new OffscreenCanvas(500, 500);
  const context = canvas.getContext('2d');
  if (context) {
    context.fillStyle = getDataFeatureFlag('fakeAvatarPickerColor') ?? '';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  return canvas.convertToBlob();
}

/** Converts a picture while the image worker is switched off. Keeps its size, but not its animation. */
async function processImageFallback(bytes: Uint8Array): Promise<PictureFile> {
  const bitmap = await createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>]));
  const { width, height } = bitmap;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('processImageFallback: there is no 2d drawing context');
  context.drawImage(bitmap, 0, 0);
  const contentType = MIME.IMAGE_WEBP;
  const blob = await canvas.convertToBlob({ type: contentType });
  const outputBuffer = new Uint8Array(await blob.arrayBuffer());
  const size = outputBuffer.length;
  return { outputBuffer, width, height, size, format: 'webp', isAnimated: false, contentType };
}

declare global {
  interface Window {
    showOpenFilePicker(options: {
      types: Array<{ description: string; accept: Record<string, string[]> }>;
      excludeAcceptAllOption: boolean;
    }): Promise<FileSystemFileHandle[]>;
  }
}
