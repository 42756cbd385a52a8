import type { Database } from 'better-sqlite3';
import { MESSAGES_TABLE } from '../table_names';

/** Moves all messages to another conversation. Changes both the column and the JSON record. */
export function moveMessages(db: Database, fromId: string, toId: string): void {
  db.prepare(
    `UPDATE ${MESSAGES_TABLE}
    SET conversationId = @toId, json = json_set(json, '$.conversationId', @toId)
    WHERE conversationId = @fromId`,
  ).run({ fromId, toId });
}
