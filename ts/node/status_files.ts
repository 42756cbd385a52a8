/** Stores the photos of statuses. Each file is named by author and time, and pages can read it. */
import { mkdir, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { PubKey } from '../shared/pub_key';

const FOLDER_NAME = 'zelto-status';

export function createStatusFiles(userDataPath: string) {
  const folder = path.join(userDataPath, FOLDER_NAME);
  return {
    /** Writes a photo and resolves to its path. Replaces an existing file, which may be incomplete. */
    async write(author: string, ts: number, bytes: Uint8Array): Promise<string> {
      const file = path.join(folder, nameFile(author, ts));
      await mkdir(folder, { recursive: true });
      await writeFile(file, bytes);
      return file;
    },

    /** Deletes a photo. Ignores a missing file. */
    async remove(author: string, ts: number): Promise<void> {
      await rm(path.join(folder, nameFile(author, ts)), { force: true });
    },
  };
}

/** Checks both values, which come from other people, so that the name cannot lead to another folder. */
function nameFile(author: string, ts: number): string {
  if (!PubKey.is05Pubkey(author) || !Number.isSafeInteger(ts)) {
    throw new Error('A status has an account id and a time in whole milliseconds');
  }
  return `${author}_${ts}`;
}
