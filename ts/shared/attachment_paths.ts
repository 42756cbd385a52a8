/**
 * Converts the paths of attachment files. Records contain the path below the attachments folder, screens use
 * the absolute path.
 */
import { getStartRecord } from './start_record';

const FOLDER_NAME = 'attachments.noindex';

export function getAttachmentPath(): string {
  const record = getStartRecord();
  if (!record?.userDataPath) throw new Error('attachmentsPath not init');
  return `${record.userDataPath}${getSeparator()}${FOLDER_NAME}`;
}

export function getAbsoluteAttachmentPath(relativePath = ''): string {
  if (relativePath.split(/[/\\]/).includes('..')) throw new Error('Invalid relative path');
  return relativePath
    ? `${getAttachmentPath()}${getSeparator()}${relativePath}`
    : getAttachmentPath();
}

/** Returns the path below the attachments folder, or null if the file is somewhere else. */
export function getRelativeAttachmentPath(absolutePath: string): string | null {
  const start = getAttachmentPath() + getSeparator();
  return absolutePath.startsWith(start) ? absolutePath.slice(start.length) : null;
}

/** Returns the path for a new file. Its folder is named after the first two characters of the file's name. */
export function makeRelativeAttachmentPath(name: string): string {
  return `${name.slice(0, 2)}${getSeparator()}${name}`;
}

function getSeparator(): string {
  return getStartRecord()?.platform === 'win32' ? '\\' : '/';
}
