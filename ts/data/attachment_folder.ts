/**
 * Reads and writes files in the attachments folder. Paths are relative to this folder. The caller must
 * encrypt and decrypt the contents.
 */
import { getMainProcess } from '../shared/main_process';

export const attachmentFolder = {
  readFile: (relativePath: string): Promise<Uint8Array> =>
    getMainProcess().call('read-attachment', relativePath),
  /** Writes a new file. Rejects if it exists. */
  writeFile: (relativePath: string, bytes: Uint8Array): Promise<void> =>
    getMainProcess().call('write-attachment', relativePath, bytes),
  /** Deletes a file. Does not reject if it is already gone. */
  deleteOnDisk: (relativePath: string): Promise<void> =>
    getMainProcess().call('delete-attachment', relativePath),
  hasFile: (relativePath: string): Promise<boolean> =>
    getMainProcess().call('attachment-exists', relativePath),
};
