/** Handles the requests of pages for attachment files. */
import { mkdir } from 'node:fs/promises';
import type { MainHandlers } from '../../../runtime/channel/handlers';
import type { AppContract } from '../../shared/contract';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import { createAttachmentFiles } from './attachment_files';
import { getAttachmentsPath } from './attachments_folder';
import { cleanUpOrphanedAttachments } from './clean_up_orphans';

/** Creates the attachments folder and registers the handlers. Call it before the first window opens. */
export async function initAttachmentsChannel(
  main: Pick<MainHandlers<AppContract, unknown>, 'handle'>,
  { userDataPath }: { userDataPath: string },
): Promise<void> {
  const folder = getAttachmentsPath(userDataPath);
  const files = createAttachmentFiles(folder);
  log.info('Ensure attachments directory exists');
  // With `recursive`, this also succeeds if the folder exists. The handlers are registered only
  // afterwards, so no request of a page finds the folder missing.
  await mkdir(folder, { recursive: true });

  // Pages send only relative paths. `files` resolves them below the folder and rejects those that
  // lead out of it.
  main.handle('read-attachment', (_window, relativePath) => files.read(relativePath));
  main.handle('write-attachment', (_window, relativePath, bytes) =>
    files.write(relativePath, bytes),
  );
  main.handle('delete-attachment', (_window, relativePath) => files.remove(relativePath));
  main.handle('attachment-exists', (_window, relativePath) => files.exists(relativePath));
  // Gets the user data path instead of the attachments folder, unlike the handlers above.
  main.handle('cleanup-orphaned-attachments', async () => {
    try {
      await cleanUpOrphanedAttachments(userDataPath);
    } catch (error) {
      log.error(`cleanup orphaned attachments error: ${Errors.toString(error)}`);
      // Throws the error again after logging it, so that the page's request fails too instead of
      // appearing to succeed.
      throw error;
    }
  });
}
