/** Stores the photos of statuses, encrypted like attachments and named by author and time. */
import { getMainProcess } from '../../shared/main_process';
import { log } from '../../util/logger';
import {
  decryptAttachmentBufferRenderer,
  encryptAttachmentBufferRenderer,
} from '../attachments/local_attachments_encrypter';

/** Encrypts and stores a photo. Returns the path of its file. */
export async function writePhoto(author: string, ts: number, photo: Uint8Array): Promise<string> {
  const { encryptedBufferWithHeader } = await encryptAttachmentBufferRenderer(photo);
  return getMainProcess().call('write-status-file', author, ts, encryptedBufferWithHeader);
}

export async function readPhoto(author: string, ts: number): Promise<Uint8Array> {
  const answer = await fetch(`/user-data/zelto-status/${author}_${ts}`);
  if (!answer.ok) throw new Error(`Could not read the photo: ${answer.status}`);
  const photo = await decryptAttachmentBufferRenderer(new Uint8Array(await answer.arrayBuffer()));
  if (photo.length === 0) throw new Error('Could not decrypt the photo');
  return photo;
}

/** Deletes a photo. Never rejects, only logs errors. */
export async function deletePhoto(author: string, ts: number): Promise<void> {
  try {
    await getMainProcess().call('delete-status-file', author, ts);
  } catch (error) {
    log.warn('[dudizuz status] could not delete a photo', error);
  }
}
