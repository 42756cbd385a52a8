/**
 * Records name attachment files by their path below the attachments folder. Screens name them by the
 * absolute path, which tells them from any other address.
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

/** Null for a path that does not lead below the attachments folder. */
export function getRelativeAttachmentPath(absolutePath: string): string | null {
  const start = getAttachmentPath() + getSeparator();
  return absolutePath.startsWith(start) ? absolutePath.slice(start.length) : null;
}

/** No folder gets too full. */
export function makeRelativeAttachmentPath(name: string): string {
  return `${name.slice(0, 2)}${getSeparator()}${name}`;
}

function getSeparator(): string {
  return getStartRecord()?.platform === 'win32' ? '\\' : '/';
}
