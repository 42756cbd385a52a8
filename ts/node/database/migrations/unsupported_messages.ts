import type { Database } from 'better-sqlite3';

/**
 * Added to the size of each message, so that very many small messages also reach the limit for the total
 * size.
 */
const ROW_OVERHEAD_BYTES = 256;

/**
 * Creates the table for received messages that only a later version can read. Triggers keep the total size up
 * to date in a second table, so that it is known without reading all rows.
 */
export function createUnsupportedMessageTableV58(db: Database): void {
  db.exec(`
    CREATE TABLE unsupported_message(
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      kind TEXT NOT NULL,
      swarm_public_key TEXT NOT NULL,
      namespace INTEGER NOT NULL,
      hash TEXT NOT NULL UNIQUE,
      sender TEXT,
      sent_timestamp_ms INTEGER,
      server_timestamp_ms INTEGER NOT NULL,
      server_expiry_ms INTEGER,
      data BLOB NOT NULL,
      placeholder_message_id INTEGER,
      expires_at_ms INTEGER,
      received_at_ms INTEGER NOT NULL,
      last_attempt_version TEXT NOT NULL
    );
    CREATE INDEX index_unsupported_message_on_placeholder_message_id
      ON unsupported_message(placeholder_message_id);
    CREATE INDEX index_unsupported_message_on_expires_at_ms ON unsupported_message(expires_at_ms);
    CREATE INDEX unsupported_message_kind_id ON unsupported_message(kind, id);

    CREATE TABLE unsupported_message_stats(
      id INTEGER PRIMARY KEY CHECK (id = 1),
      total_bytes INTEGER NOT NULL DEFAULT 0,
      newer_format_count INTEGER NOT NULL DEFAULT 0
    );
    INSERT INTO unsupported_message_stats(id, total_bytes, newer_format_count) VALUES (1, 0, 0);

    CREATE TRIGGER unsupported_message_stats_after_insert AFTER INSERT ON unsupported_message BEGIN
      UPDATE unsupported_message_stats SET
        total_bytes = total_bytes + length(new.data) + ${ROW_OVERHEAD_BYTES},
        newer_format_count = newer_format_count + (new.kind = 'newerFormat')
      WHERE id = 1;
    END;
    CREATE TRIGGER unsupported_message_stats_after_delete AFTER DELETE ON unsupported_message BEGIN
      UPDATE unsupported_message_stats SET
        total_bytes = total_bytes - length(old.data) - ${ROW_OVERHEAD_BYTES},
        newer_format_count = newer_format_count - (old.kind = 'newerFormat')
      WHERE id = 1;
    END;
    CREATE TRIGGER unsupported_message_stats_after_update
    AFTER UPDATE OF data, kind ON unsupported_message BEGIN
      UPDATE unsupported_message_stats SET
        total_bytes = total_bytes - length(old.data) + length(new.data),
        newer_format_count =
          newer_format_count - (old.kind = 'newerFormat') + (new.kind = 'newerFormat')
      WHERE id = 1;
    END;`);
}
