/** Deletes the attachment files that no message and no conversation uses any more. */
import { readdir, stat } from 'node:fs/promises';
import path from 'node:path';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { removeKnownAttachments } from '../database/calls/known_attachments';
import { createDeleter, getAttachmentsPath } from './attachments_folder';

/** Files younger than this are kept, because a download writes its file before the record that names it. */
const SPARED_AGE_MS = DURATION.HOURS;

/**
 * Takes the list of files first and asks the database afterwards, so a file that is added later is
 * no candidate at all. Only files that no record names reach the age check, and only those that
 * pass it reach `deleteAll`.
 */
export async function cleanUpOrphanedAttachments(
  userDataPath: string,
  nowMs = Date.now(),
): Promise<void> {
  const folder = getAttachmentsPath(userDataPath);
  const orphans = await removeKnownAttachments(await listFiles(folder));
  const attachments = await filterAsync(orphans, async relativePath => {
    const file = await stat(path.join(folder, relativePath)).catch(() => null);
    // A file that vanished since the listing gives null and drops out. With `nowMs` at 12:00, a
    // file changed at 10:59 is deleted, but one changed at exactly 11:00 is kept.
    return file !== null && file.mtimeMs < nowMs - SPARED_AGE_MS;
  });
  await deleteAll({ userDataPath, attachments });
}

export async function deleteAll({
  userDataPath,
  attachments,
}: {
  userDataPath: string;
  attachments: string[];
}): Promise<void> {
  const deleteFile = createDeleter(getAttachmentsPath(userDataPath));
  // Deletes one file after the other. The first error ends the loop, so later files stay and
  // nothing is logged.
  for (const attachment of attachments) await deleteFile(attachment);
  log.info(`deleteAll: deleted ${attachments.length} files`);
}

async function listFiles(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  // Folders and symbolic links are no files here, so they are left out. Paths are relative to
  // `folder`, the form that the deleter expects.
  return entries
    .filter(entry => entry.isFile())
    .map(entry => path.relative(folder, path.join(entry.parentPath, entry.name)));
}

async function filterAsync<T>(items: T[], isKept: (item: T) => Promise<boolean>): Promise<T[]> {
  const kept: T[] = [];
  for (const item of items) if (await isKept(item)) kept.push(item);
  return kept;
}
