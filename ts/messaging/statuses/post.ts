/** Posts statuses to all contacts. The functions return false if that fails. */
import type { zeltostatus } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { MIME } from '../attachments/content_types';
import { writePhoto } from './photo_files';
import { fanOut } from './send';
import { STATUS_TTL_MS, type StatusRow, StatusStore, type StatusText } from './store';

const TTL_SECONDS = STATUS_TTL_MS / DURATION.SECONDS;
/** The longest side of a posted picture, in pixels, and the quality of its JPEG. */
const LONGEST_SIDE = 1600;
const QUALITY = 0.85;

export async function postText(text: StatusText): Promise<boolean> {
  try {
    const ts = NetworkTime.now();
    insertOurs({ ts, kind: 'text', text });
    await fanOut({ allowsReplies: false, textAttachment: toWire(text) }, ts);
    return true;
  } catch (error) {
    log.warn('[dudizuz status] text status failed', (error as Error).message);
    return false;
  }
}

export async function postImage(file: Blob, caption: string): Promise<boolean> {
  try {
    const { bytes, contentType, width, height } = await processImage(file);
    const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
      allowLarge: false,
      seed: await UserUtils.getUserEd25519Seed(),
      data: bytes,
      domain: 'attachment',
    });
    const uploaded = await uploadFileToFsWithOnionV4(encryptedData, TTL_SECONDS);
    if (!uploaded) return false;
    const ts = NetworkTime.now();
    const path = await writePhoto(UserUtils.getOurPubKeyStrFromCache(), ts, bytes);
    insertOurs({ ts, kind: 'image', file: path, caption });
    const fileAttachment = {
      cdnKey: uploaded.fileUrl,
      contentType,
      key: encryptionKey,
      size: bytes.length,
      width,
      height,
      ...(caption && { caption }),
    };
    await fanOut({ allowsReplies: false, fileAttachment }, ts);
    return true;
  } catch (error) {
    log.warn('[dudizuz status] image status failed', (error as Error).message);
    return false;
  }
}

/** Deletes our status from this computer. Contacts who have received it keep it until it expires. */
export function deleteMine(ts: number): void {
  StatusStore.delete(UserUtils.getOurPubKeyStrFromCache(), ts);
}

function insertOurs(row: Omit<StatusRow, 'author' | 'viewed' | 'mine'>): void {
  const author = UserUtils.getOurPubKeyStrFromCache();
  StatusStore.insert({ ...row, author, viewed: true, mine: true });
}

function toWire({ color, gradient, ...text }: StatusText): zeltostatus.TextAttachment.$Properties {
  if (!gradient) return { ...text, color };
  const [startColor, endColor] = [gradient.colors[0], gradient.colors.at(-1)];
  return { ...text, gradient: { ...gradient, startColor, endColor } };
}

/** Shrinks large pictures, and encodes every picture as JPEG. */
async function processImage(file: Blob) {
  const bitmap = await createImageBitmap(file);
  const scale = Math.min(1, LONGEST_SIDE / Math.max(bitmap.width, bitmap.height));
  const [width, height] = [bitmap.width, bitmap.height].map(side => Math.round(side * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('encode failed');
  context.imageSmoothingQuality = 'high';
  context.drawImage(bitmap, 0, 0, width, height);
  bitmap.close();
  const contentType = MIME.IMAGE_JPEG;
  const blob = await canvas.convertToBlob({ type: contentType, quality: QUALITY });
  if (blob.size === 0) throw new Error('encode failed');
  return { bytes: new Uint8Array(await blob.arrayBuffer()), width, height, contentType };
}
