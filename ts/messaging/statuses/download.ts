import { log } from '../../util/logger';
import { allowOnlyOneAtATime } from '../../util/promise';
import { downloadAttachmentFs } from '../attachments/download';
import { deletePhoto, writePhoto } from './photo_files';
import { type StatusRow, StatusStore } from './store';

/** Downloads the photo of a status if it is missing. Returns true if it is on this computer afterwards. */
export async function download(author: string, ts: number): Promise<boolean> {
  const { remote, file } = find(author, ts) ?? {};
  if (!remote || file) return Boolean(file);
  try {
    // A second download of the same photo would write to the same file.
    return await allowOnlyOneAtATime(`status photo ${author} ${ts}`, () =>
      fetchPhoto(author, ts, remote),
    );
  } catch (error) {
    log.warn('[dudizuz status] image download failed', (error as Error).message);
    return false;
  }
}

/** Downloads all missing photos in the statuses of our contacts. */
export function retryDownloads(): void {
  for (const { author, ts, kind, mine, remote, file } of StatusStore.all()) {
    if (kind === 'image' && !mine && remote && !file) void download(author, ts);
  }
}

async function fetchPhoto(
  author: string,
  ts: number,
  { url, key, size }: NonNullable<StatusRow['remote']>,
): Promise<boolean> {
  const { data } = await downloadAttachmentFs({ url, key, size });
  const file = await writePhoto(author, ts, data);
  if (!find(author, ts)) {
    // The status was removed during the download, so nothing else would delete the file.
    await deletePhoto(author, ts);
    return false;
  }
  StatusStore.update(author, ts, { file });
  return true;
}

const find = (author: string, ts: number) =>
  StatusStore.all().find(row => row.author === author && row.ts === ts);
