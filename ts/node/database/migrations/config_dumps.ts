/*
 * Stores and loads the binary state of configuration objects, addressed by public key and variant.
 */
import type { Database } from 'better-sqlite3';

const TABLE = 'configDump';

export type ConfigVariant =
  'UserConfig' | 'ContactsConfig' | 'UserGroupsConfig' | 'ConvoInfoVolatileConfig';

export interface ConfigDumpRow {
  variant: ConfigVariant;
  publicKey: string;
  data: Uint8Array;
}

export function readConfigDump(
  db: Database,
  publicKey: string,
  variant: ConfigVariant,
): ConfigDumpRow | null {
  // A row whose `data` is NULL is treated like a missing row, so callers get either usable bytes
  // or null.
  const row = db
    .prepare(`SELECT * FROM ${TABLE} WHERE publicKey = ? AND variant = ? AND data IS NOT NULL`)
    .get(publicKey, variant);
  return (row as ConfigDumpRow | undefined) ?? null;
}

export function writeConfigDump(
  db: Database,
  publicKey: string,
  variant: ConfigVariant,
  data: Uint8Array,
): void {
  // Replaces the former dump where the table's unique key matches.
  db.prepare(`INSERT OR REPLACE INTO ${TABLE}(publicKey, variant, data) VALUES (?, ?, ?)`).run(
    publicKey,
    variant,
    data,
  );
}
