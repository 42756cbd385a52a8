/** Names of files, which other people have chosen. */
import { format } from 'date-fns';
import type { AttachmentType } from '../../shared/attachment_records';
import { MIME } from './content_types';

type Named = Pick<AttachmentType, 'fileName' | 'contentType'>;

/** They turn the direction of the text around them, so that "exe.gpj" reads as "jpg.exe". */
const DIRECTION_MARKS = /[\u202A-\u202E\u2066-\u2069\u200E\u200F\u061C]/g;

/** Folders, and what no name can hold. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what has to go
const UNSAFE_PARTS = /^.*[/\\]|[\u0000-\u001F\u007F-\u009F]/gs;

const LONGEST_NON_NAME = 3;

/** For names that are stored. */
export function replaceUnicodeV2(fileName: string): string {
  return fileName.replace(DIRECTION_MARKS, '\uFFFD');
}

/** `timestamp` and `index` are those of the message and of the attachment in it; 0 adds nothing. */
export function getSuggestedFilename({
  attachment,
  timestamp = 0,
  index = 0,
}: {
  attachment: Named;
  timestamp?: number;
  index?: number;
}): string {
  const ownName = removeUnsafeParts(attachment.fileName);
  if (ownName.length > LONGEST_NON_NAME) return ownName;
  const date = timestamp ? format(timestamp, '-yyyy-MM-dd-HHmmss') : '';
  const number = index ? `_${String(index).padStart(3, '0')}` : '';
  const extension = removeUnsafeParts(getFileExtension(attachment));
  return `vessa-attachment${date}${number}${extension ? `.${extension}` : ''}`;
}

/** The name tells it where the type says little. */
export function getFileExtension({ fileName, contentType }: Named): string | undefined {
  if (!contentType || contentType === 'text/plain' || contentType.startsWith('application')) {
    return fileName?.includes('.') ? fileName.split('.').at(-1) : undefined;
  }
  return contentType === MIME.VIDEO_QUICKTIME ? 'mov' : contentType.split('/')[1];
}

export function getExtensionForDisplay({ fileName, contentType }: Named): string | undefined {
  const ownExtension = fileName?.includes('.') && fileName.split('.').at(-1);
  if (ownExtension) return ownExtension;
  return contentType?.includes('/') ? contentType.slice(contentType.indexOf('/') + 1) : undefined;
}

function removeUnsafeParts(text = ''): string {
  return text.replace(UNSAFE_PARTS, '');
}
