/** Which files below the attachments folder a record names. */
import type { StoredAttachment, StoredMessage } from '../../../shared/sql_operations';

type MessageWithFiles = Pick<StoredMessage, 'attachments' | 'preview'>;

export function getExternalFilesForMessage({ attachments, preview }: MessageWithFiles): string[] {
  const images = listOf(preview).flatMap(({ image }) => image ?? []);
  const paths = [...listOf(attachments), ...images].flatMap(getAttachmentPaths);
  return paths.filter(path => typeof path === 'string' && path !== '') as string[];
}

/** An avatar is stored as a path or, in older rows, as a record with a path. */
export function getExternalFilesForConversation(avatar: unknown): string[] {
  if (typeof avatar === 'string') return [avatar];
  const path = (avatar as { path?: unknown } | null | undefined)?.path;
  return typeof path === 'string' ? [path] : [];
}

function getAttachmentPaths(attachment: StoredAttachment) {
  return [attachment.path, attachment.thumbnail?.path, attachment.screenshot?.path];
}

function listOf<T>(value: T[] | undefined): T[] {
  return Array.isArray(value) ? value.filter(Boolean) : [];
}
