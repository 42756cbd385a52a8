/** Posts statuses to all contacts. The functions return false if that fails. */
import type { zeltostatus } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { callUtilsWorker } from '../../webworker/call_utils_worker';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { writePhoto } from './photo_files';
import { fanOut } from './send';
import { STATUS_TTL_MS, StatusStore, type StatusText } from './store';

const TTL_SECONDS = STATUS_TTL_MS / DURATION.SECONDS;

export async function postText(text: StatusText): Promise<boolean> {
  try {
    const ts = NetworkTime.now();
    await StatusStore.insertOurs({ author: getOurId(), ts, kind: 'text', text });
    await fanOut({ allowsReplies: false, textAttachment: toWire(text) }, ts);
    return true;
  } catch (error) {
    log.warn('[dudizuz status] text status failed', (error as Error).message);
    return false;
  }
}

export async function postImage(file: Blob, caption: string): Promise<boolean> {
  try {
    const { bytes, contentType, width, height } = await callUtilsWorker('processImage', file);
    const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
      allowLarge: false,
      seed: await UserUtils.getUserEd25519Seed(),
      data: bytes,
      domain: 'attachment',
    });
    const uploaded = await uploadFileToFsWithOnionV4(encryptedData, TTL_SECONDS);
    if (!uploaded) return false;
    const ts = NetworkTime.now();
    const author = getOurId();
    const path = await writePhoto(author, ts, bytes);
    await StatusStore.insertOurs({ author, ts, kind: 'image', file: path, caption });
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
  StatusStore.delete(getOurId(), ts);
}

const getOurId = () => UserUtils.getOurPubKeyStrFromCache();

function toWire({ color, gradient, ...text }: StatusText): zeltostatus.TextAttachment.$Properties {
  if (!gradient) return { ...text, color };
  const [startColor, endColor] = [gradient.colors[0], gradient.colors.at(-1)];
  return { ...text, gradient: { ...gradient, startColor, endColor } };
}
