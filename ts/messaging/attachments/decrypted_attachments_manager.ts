/**
 * Decrypts attachment files for the screens. Each file is decrypted once. Its object URL is cached until
 * nobody has requested it for an hour.
 */
import { attachmentFolder } from '../../data/attachment_folder';
import { getAttachmentPath, getRelativeAttachmentPath } from '../../shared/attachment_paths';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { decryptAttachmentBufferRenderer } from './local_attachments_encrypter';

const LONGEST_IDLE_TIME = DURATION.HOURS;

/** Matches web addresses and object URLs, but not paths with a drive letter such as "C:". */
const ADDRESS_WITH_SCHEME = /^[a-z][a-z\d+.-]+:/i;

interface DecryptedMedia {
  /** The object URL of the decrypted file. */
  decrypted: string;
  lastAccessTimestamp: number;
  /**
   * True for avatars. They stay in memory, because the screens store their object URLs and don't request them
   * again.
   */
  forceRetain: boolean;
}

/** The keys of both maps are the requested URLs or paths. */
const decryptedMedias = new Map<string, DecryptedMedia>();
const running = new Map<string, Promise<void>>();

export const DecryptedAttachmentsManager = {
  getDecryptedMediaUrl,
  getAlreadyDecryptedMediaUrl,
  getDecryptedBlob,
  cleanUpOldDecryptedMedias,
};

/**
 * Returns an object URL for the decrypted file. Returns `url` unchanged if it is not an attachment file or
 * can't be decrypted. Rejects if the file can't be read.
 */
async function getDecryptedMediaUrl(
  url: string,
  contentType: string,
  isAvatar: boolean,
): Promise<string> {
  if (!url || ADDRESS_WITH_SCHEME.test(url)) return url;
  if (!decryptedMedias.has(url)) {
    let decryption = running.get(url);
    if (!decryption) {
      decryption = decryptFile(url, contentType).finally(() => running.delete(url));
      running.set(url, decryption);
    }
    await decryption;
  }
  return readDecrypted(url, isAvatar) ?? url;
}

/** Returns the URL at once, or null if the file is not decrypted yet. Only accepts absolute paths. */
function getAlreadyDecryptedMediaUrl(url: string): string | null {
  if (url?.startsWith('blob:')) return url;
  return url?.startsWith(getAttachmentPath()) ? readDecrypted(url) : null;
}

async function getDecryptedBlob(url: string, contentType: string): Promise<Blob> {
  const response = await fetch(await getDecryptedMediaUrl(url, contentType, false));
  return response.blob();
}

/** Call this regularly. Removes decrypted files from memory that were not used for an hour. */
function cleanUpOldDecryptedMedias(now = performance.now()): void {
  log.info('Starting cleaning of medias blobs...');
  const counts = { cleaned: 0, kept: 0, keptAsAvatars: 0 };
  for (const [url, { decrypted, lastAccessTimestamp, forceRetain }] of decryptedMedias) {
    if (forceRetain) {
      counts.keptAsAvatars++;
    } else if (now - lastAccessTimestamp <= LONGEST_IDLE_TIME) {
      counts.kept++;
    } else {
      URL.revokeObjectURL(decrypted);
      decryptedMedias.delete(url);
      counts.cleaned++;
    }
  }
  log.info(`Clean medias blobs: cleaned/kept/keptAsAvatars: ${Object.values(counts).join(':')}`);
}

async function decryptFile(url: string, contentType: string): Promise<void> {
  try {
    const relativePath = getRelativeAttachmentPath(url);
    if (relativePath === null && !(await attachmentFolder.hasFile(url))) return;
    const file = await attachmentFolder.readFile(relativePath ?? url);
    const content = await decryptAttachmentBufferRenderer(file);
    if (content.length === 0) {
      log.error('error decrypting file :', url);
      return;
    }
    const blob = new Blob([content as Uint8Array<ArrayBuffer>], { type: contentType });
    const decrypted = URL.createObjectURL(blob);
    decryptedMedias.set(url, {
      decrypted,
      lastAccessTimestamp: performance.now(),
      forceRetain: false,
    });
  } catch (error) {
    log.error('error decrypting file :', error);
    throw error;
  }
}

function readDecrypted(url: string, isAvatar = false): string | null {
  const media = decryptedMedias.get(url);
  if (!media) return null;
  media.lastAccessTimestamp = performance.now();
  media.forceRetain ||= isAvatar;
  return media.decrypted;
}
