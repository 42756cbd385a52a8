/** Finds and checks paths in the attachments folder. */
import { realpath, rm } from 'node:fs/promises';
import path from 'node:path';

const FOLDER_NAME = 'attachments.noindex';

export function getAttachmentsPath(userDataPath: string): string {
  if (typeof userDataPath !== 'string') throw new TypeError("'userDataPath' must be a string");
  return path.join(userDataPath, FOLDER_NAME);
}

/** Returns a function that deletes a file or a folder below `root`. It ignores missing ones. */
export function createDeleter(root: string): (relativePath: string) => Promise<void> {
  if (typeof root !== 'string') throw new TypeError("'root' must be a path");
  return async relativePath => {
    await rm(await resolveBelow(root, relativePath), { recursive: true, force: true });
  };
}

/**
 * Returns the absolute path. Throws if it is outside of `root`, also if a folder on the way is a symbolic
 * link. The file itself may be a link, which callers must not follow.
 */
export async function resolveBelow(root: string, relativePath: string): Promise<string> {
  if (typeof relativePath !== 'string') throw new TypeError("'relativePath' must be a string");
  const target = path.resolve(path.join(root, relativePath));
  assertBelow(path.resolve(root), target);
  const realTarget = path.join(await resolveLinks(path.dirname(target)), path.basename(target));
  assertBelow(await resolveLinks(path.resolve(root)), realTarget);
  return realTarget;
}

/**
 * Throws unless `target` is in `root`. Compares with a separator at the end of `root`, so that "/files-old"
 * is not taken for a part of "/files".
 */
function assertBelow(root: string, target: string): void {
  if (!target.startsWith(root + path.sep)) throw new Error('Invalid relative path');
}

/** Resolves the symbolic links in a path. Parts of the path may not exist yet. */
async function resolveLinks(folder: string): Promise<string> {
  try {
    return await realpath(folder);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    return path.join(await resolveLinks(path.dirname(folder)), path.basename(folder));
  }
}
