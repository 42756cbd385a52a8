import type { Database } from 'better-sqlite3';
import { MESSAGES_TABLE } from '../table_names';

/** Gives a conversation's messages to another one, in the column and in the stored record. */
export function moveMessages(db: Database, fromId: string, toId: string): void {
  db.prepare(
    `UPDATE ${MESSAGES_TABLE}
    SET conversationId = @toId, json = json_set(json, '$.conversationId', @toId)
    WHERE conversationId = @fromId`,
  ).run({ fromId, toId });
}
