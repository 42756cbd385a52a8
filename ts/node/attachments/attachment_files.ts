/** Reads, writes and deletes attachment files for pages, which encrypt them. */
import { constants } from 'node:fs';
import { lstat, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { createDeleter, resolveBelow } from './attachments_folder';

/**
 * Opens a file only for reading, and fails if it is a symbolic link. Windows opens links as well, but only
 * administrators can create them there.
 */
const READ_NO_LINK = constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0);

export function createAttachmentFiles(root: string) {
  return {
    async read(relativePath: string): Promise<Uint8Array> {
      return readFile(await resolveBelow(root, relativePath), { flag: READ_NO_LINK });
    },

    /** Writes a new file. Rejects if the file exists, since callers choose a new name for each file. */
    async write(relativePath: string, bytes: Uint8Array): Promise<void> {
      const filePath = await resolveBelow(root, relativePath);
      await mkdir(path.dirname(filePath), { recursive: true });
      try {
        await writeFile(filePath, bytes, { flag: 'wx' });
      } catch (error) {
        // Delete the incomplete file. Otherwise it would take up space on a disk that may already be full.
        if ((error as NodeJS.ErrnoException).code !== 'EEXIST') await rm(filePath, { force: true });
        throw error;
      }
    },

    remove: createDeleter(root),

    async exists(relativePath: string): Promise<boolean> {
      const filePath = await resolveBelow(root, relativePath);
      return lstat(filePath).then(
        file => file.isFile(),
        () => false,
      );
    },
  };
}
