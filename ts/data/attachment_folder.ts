/**
 * The files of the attachments folder, by their path below it. They are encrypted: whoever writes
 * one encrypts it first.
 */
import { getMainProcess } from '../shared/main_process';

export const attachmentFolder = {
  readFile: (relativePath: string): Promise<Uint8Array> =>
    getMainProcess().call('read-attachment', relativePath),
  /** Fails for a name that is taken. */
  writeFile: (relativePath: string, bytes: Uint8Array): Promise<void> =>
    getMainProcess().call('write-attachment', relativePath, bytes),
  /** What is gone already is fine. */
  deleteOnDisk: (relativePath: string): Promise<void> =>
    getMainProcess().call('delete-attachment', relativePath),
  hasFile: (relativePath: string): Promise<boolean> =>
    getMainProcess().call('attachment-exists', relativePath),
};
