/** Which files below the attachments folder a record names. */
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

/** The condition is on the table of messages. Call it in the transaction that removes them. */
export function listFilesOfMessagesWhere(
  db: Database,
  condition: string,
  params: Record<string, string | number>,
): string[] {
  // the plus has the engine look for the condition, not through all messages with files
  const query = `SELECT json FROM ${MESSAGES_TABLE} WHERE +hasAttachments = 1 AND ${condition}`;
  return analyzeQuery(db, query, params)
    .all<{ json: string }>()
    .flatMap(({ json }) => getExternalFilesForMessage(jsonToObject<StoredMessage>(json)));
}

/** A file that cannot be deleted now is found again among the files without a message. */
export async function deleteMessageFiles(userDataPath: string, files: string[]): Promise<void> {
  const deleteFile = createDeleter(getAttachmentsPath(userDataPath));
  for (const file of files) {
    await deleteFile(file).catch(error => log.warn('a file stays for now:', error.message));
  }
}

export const getUserDataPath = (db: Database) => path.resolve(db.name, '../..');

/** `avatar` is a path or, in older rows, a record with a path. */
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
