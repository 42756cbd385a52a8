/** Lists and deletes the attachment files of messages and conversations. */
import path from 'node:path';
import type { Database } from 'better-sqlite3';
import type { StoredAttachment, StoredMessage } from '../../../shared/sql_operations';
import { log } from '../../../util/logger';
import { createDeleter, getAttachmentsPath } from '../../attachments/attachments_folder';
import { analyzeQuery, jsonToObject, MESSAGES_TABLE } from '../database_utility';

type MessageWithFiles = Pick<StoredMessage, 'attachments' | 'preview'>;

export function getExternalFilesForMessage({ attachments, preview }: MessageWithFiles): string[] {
  const images = listOf(preview).flatMap(({ image }) => image ?? []);
  const paths = [...listOf(attachments), ...images].flatMap(getAttachmentPaths);
  return paths.filter(path => typeof path === 'string' && path !== '') as string[];
}

/**
 * Returns the files of the messages that match an SQL condition. Call it in the transaction that deletes
 * them.
 */
export function listFilesOfMessagesWhere(
  db: Database,
  condition: string,
  params: Record<string, string | number>,
): string[] {
  // The plus sign makes the engine use an index for the condition instead of reading all messages with files.
  const query = `SELECT json FROM ${MESSAGES_TABLE} WHERE +hasAttachments = 1 AND ${condition}`;
  return analyzeQuery(db, query, params)
    .all<{ json: string }>()
    .flatMap(({ json }) => getExternalFilesForMessage(jsonToObject<StoredMessage>(json)));
}

/** Deletes the files. If one cannot be deleted, the clean-up of orphaned files tries again later. */
export async function deleteMessageFiles(userDataPath: string, files: string[]): Promise<void> {
  const deleteFile = createDeleter(getAttachmentsPath(userDataPath));
  for (const file of files) {
    await deleteFile(file).catch(error =>
      log.warn('an attachment file could not be deleted:', error.message),
    );
  }
}

export const getUserDataPath = (db: Database) => path.resolve(db.name, '../..');

/**
 * Returns the file of a conversation's picture. `avatar` is a path or, in older rows, a record with a path.
 */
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
