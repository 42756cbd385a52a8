/** Cleans the names of received files, which may contain misleading or forbidden characters. */
import { format } from 'date-fns';
import type { AttachmentType } from '../../shared/attachment_records';

type Named = Pick<AttachmentType, 'fileName' | 'contentType'>;

/** These characters reverse the direction of text, so that "gpj.exe" can look like "exe.jpg". */
const DIRECTION_CHANGES = /[\u202A-\u202E\u2066-\u2069]/g;
/**
 * Invisible marks, which Arabic and Hebrew names often contain. They are removed, because the names look the
 * same without them.
 */
const DIRECTION_MARKS = /[\u200E\u200F\u061C]/g;

/** Matches the folders before a file name, and characters that a file name can't contain. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are to be removed
const UNSAFE_PARTS = /^.*[/\\]|[\u0000-\u001F\u007F-\u009F]/gs;

/** The longest file name that most disks accept, in bytes. */
const LONGEST_NAME = 255;
/** The name before the extension can't be empty, as in ".hidden". */
const EXTENSION = /(?<=[^.\s].*)\.[a-z\d]{1,10}$/i;
const EXTENSIONS: Record<string, string> = {
  'application/msword': 'doc',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.ms-powerpoint': 'ppt',
  'application/vnd.oasis.opendocument.presentation': 'odp',
  'application/vnd.oasis.opendocument.spreadsheet': 'ods',
  'application/vnd.oasis.opendocument.text': 'odt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'audio/mp4': 'm4a',
  'audio/mpeg': 'mp3',
  'image/svg+xml': 'svg',
  'text/plain': 'txt',
  'video/quicktime': 'mov',
  'video/x-matroska': 'mkv',
  'video/x-msvideo': 'avi',
};

/**
 * Removes invisible marks from a file name, and replaces characters that reverse text and could disguise its
 * extension.
 */
export function replaceUnicodeV2(fileName: string): string {
  return fileName.replace(DIRECTION_MARKS, '').replace(DIRECTION_CHANGES, '\uFFFD');
}

/**
 * Returns the name for saving a file. A file without a usable name gets one with the message's `timestamp`
 * and the attachment's `index`, unless they are 0.
 */
export function getSuggestedFilename({
  attachment,
  timestamp = 0,
  index = 0,
}: {
  attachment: Named;
  timestamp?: number;
  index?: number;
}): string {
  const ownName = removeUnsafeParts(attachment.fileName).trim();
  const [ownExtension = ''] = EXTENSION.exec(ownName) ?? [];
  const typeExtension = removeUnsafeParts(
    getFileExtension({ contentType: attachment.contentType }),
  );
  const extension = ownExtension || (typeExtension && `.${typeExtension}`);
  const title = ownName.slice(0, ownName.length - ownExtension.length);
  if (/[^.\s]/.test(title)) return shorten(title, LONGEST_NAME - extension.length) + extension;
  const date = timestamp ? format(timestamp, '-yyyy-MM-dd-HHmmss') : '';
  const number = index ? `_${String(index).padStart(3, '0')}` : '';
  return `vessa-attachment${date}${number}${extension}`;
}

function shorten(text: string, mostBytes: number): string {
  const bytes = new TextEncoder().encode(text);
  if (bytes.length <= mostBytes) return text;
  // Remove the last character if it was cut in half.
  return new TextDecoder().decode(bytes.subarray(0, mostBytes)).replace(/\uFFFD$/, '');
}

/**
 * Returns the extension that belongs to a file's type. If the type is too general, such as
 * "application/octet-stream", returns the extension of the file's name.
 */
export function getFileExtension({ fileName, contentType }: Named): string | undefined {
  const type = contentType?.toLowerCase().split(';')[0] ?? '';
  const known = EXTENSIONS[type];
  if (!/^(?:$|text\/plain|application)/.test(type)) return known ?? type.split('/')[1];
  if (fileName?.includes('.')) return fileName.split('.').at(-1);
  return known ?? /\/(?:x-)?([a-z\d]{2,4})$/.exec(type)?.[1];
}

export function getExtensionForDisplay({ fileName, contentType }: Named): string | undefined {
  const ownExtension = fileName?.includes('.') && fileName.split('.').at(-1);
  if (ownExtension) return ownExtension;
  return contentType?.includes('/') ? contentType.slice(contentType.indexOf('/') + 1) : undefined;
}

function removeUnsafeParts(text = ''): string {
  return text.replace(UNSAFE_PARTS, '');
}
