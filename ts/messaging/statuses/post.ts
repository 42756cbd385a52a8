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

export const postText = (text: StatusText): Promise<boolean> =>
  tryToPost('text', () => addText(text));

export const postImage = (file: Blob, caption: string): Promise<boolean> =>
  tryToPost('image', () => addPhoto(file, caption));

/**
 * Posts a failed status again, which none of our contacts has received. It gets a new time, so that they see
 * it for a whole day.
 */
export async function postAgain({ ts, text, caption = '' }: StatusRow): Promise<boolean> {
  StatusStore.setState(ts, 'sending');
  const isPosted = await tryToPost(text ? 'text' : 'image', async () => {
    const newTs = text ? await addText(text) : await addPhoto(await loadPhoto(ts), caption);
    const wasDeletedMeanwhile = !StatusStore.isMine(ts);
    deleteMine(wasDeletedMeanwhile ? newTs : ts);
  });
  if (!isPosted) StatusStore.setState(ts, 'failed');
  return isPosted;
}

async function tryToPost(kind: StatusRow['kind'], add: () => Promise<unknown>): Promise<boolean> {
  try {
    await add();
    return true;
  } catch (error) {
    log.warn(`[dudizuz status] ${kind} status failed`, (error as Error).message);
    return false;
  }
}

/** Returns the time of the new status, which identifies it. */
async function addText(text: StatusText): Promise<number> {
  const ts = NetworkTime.now();
  await StatusStore.insertOurs({ author: getOurId(), ts, kind: 'text', text });
  await fanOut({ allowsReplies: false, textAttachment: toWire(text) }, ts);
  return ts;
}

/**
 * Stores the photo and a job that uploads and sends it, so that a slow network can't lose the status. Returns
 * the time of the new status.
 */
async function addPhoto(file: Blob, caption: string): Promise<number> {
  const { bytes, contentType, width, height } = await callUtilsWorker('processImage', file);
  const ts = NetworkTime.now();
  const author = getOurId();
  const path = await writePhoto(author, ts, bytes);
  await StatusStore.insertOurs({ author, ts, kind: 'image', file: path, caption });
  await addStatusJob(new StatusPhotoJob({ ts, contentType, width, height }));
  return ts;
}

const loadPhoto = async (ts: number): Promise<Blob> =>
  new Blob([new Uint8Array(await readPhoto(getOurId(), ts))]);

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
