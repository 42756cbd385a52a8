/** Posts statuses to all contacts. The functions return false if that fails. */
import type { zeltostatus } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import { log } from '../../util/logger';
import { callUtilsWorker } from '../../webworker/call_utils_worker';
import { StatusPhotoJob } from '../jobs/status_photo';
import { readPhoto, writePhoto } from './photo_files';
import { addStatusJob, fanOut } from './send';
import { type StatusRow, StatusStore, type StatusText } from './store';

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

/** Stores the photo and a job that uploads and sends it, so that a slow network can't lose the status. */
export async function postImage(file: Blob, caption: string): Promise<boolean> {
  try {
    const { bytes, contentType, width, height } = await callUtilsWorker('processImage', file);
    const ts = NetworkTime.now();
    const author = getOurId();
    const path = await writePhoto(author, ts, bytes);
    await StatusStore.insertOurs({ author, ts, kind: 'image', file: path, caption });
    await addStatusJob(new StatusPhotoJob({ ts, contentType, width, height }));
    return true;
  } catch (error) {
    log.warn('[dudizuz status] image status failed', (error as Error).message);
    return false;
  }
}

/**
 * Posts a failed status again. It gets a new time, so that our contacts see it for a whole day. None of them
 * has received the old one.
 */
export async function postAgain({ ts, text, caption = '' }: StatusRow): Promise<boolean> {
  StatusStore.setState(ts, 'sending');
  const isPosted = text ? await postText(text) : await postStoredPhoto(ts, caption);
  if (isPosted) deleteMine(ts);
  else StatusStore.setState(ts, 'failed');
  return isPosted;
}

async function postStoredPhoto(ts: number, caption: string): Promise<boolean> {
  try {
    const photo = new Uint8Array(await readPhoto(getOurId(), ts));
    return await postImage(new Blob([photo]), caption);
  } catch (error) {
    log.warn('[dudizuz status] could not read the photo of a failed status', error);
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
