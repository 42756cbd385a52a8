/**
 * Attachment files are encrypted, and a screen needs an address for what it shows: each file is
 * decrypted once, and its object URL kept for as long as somebody asks for it.
 */
import { attachmentFolder } from '../../data/attachment_folder';
import { getAttachmentPath, getRelativeAttachmentPath } from '../../shared/attachment_paths';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { decryptAttachmentBufferRenderer } from './local_attachments_encrypter';

const LONGEST_IDLE_TIME = DURATION.HOURS;

/** Web addresses and object URLs; a single letter would be a drive. */
const ADDRESS_WITH_SCHEME = /^[a-z][a-z\d+.-]+:/i;

interface DecryptedMedia {
  /** an object URL */
  decrypted: string;
  lastAccessTimestamp: number;
  /** Avatars stay: their addresses are kept where nobody asks again. */
  forceRetain: boolean;
}

/** Both by the address that was asked for. */
const decryptedMedias = new Map<string, DecryptedMedia>();
const running = new Map<string, Promise<void>>();

export const DecryptedAttachmentsManager = {
  getDecryptedMediaUrl,
  getAlreadyDecryptedMediaUrl,
  getDecryptedBlob,
  cleanUpOldDecryptedMedias,
};

/** Gives back whatever is no attachment file of ours, or cannot be decrypted. */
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

/** For what has to be drawn at once. Takes absolute paths only. */
function getAlreadyDecryptedMediaUrl(url: string): string | null {
  if (url?.startsWith('blob:')) return url;
  return url?.startsWith(getAttachmentPath()) ? readDecrypted(url) : null;
}

async function getDecryptedBlob(url: string, contentType: string): Promise<Blob> {
  const response = await fetch(await getDecryptedMediaUrl(url, contentType, false));
  return response.blob();
}

/** To be called now and then, so that decrypted files do not pile up in memory. */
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
