/** Reads and writes the stored user profile for migration 33. */
import type { Database } from 'better-sqlite3';
import { type ConfigDumpRow, readConfigDump, writeConfigDump } from './config_dumps';
import { checkTargetMigration } from './migration_utils';

const VERSION = 33;

export function fetchUserConfigDump(
  db: Database,
  version: number,
  userPubkeyhex: string,
): ConfigDumpRow | null {
  // The number comes from the caller and is compared with this file's own before the read, so
  // nothing is fetched if the check throws.
  checkTargetMigration(version, VERSION);
  return readConfigDump(db, userPubkeyhex, 'UserConfig');
}

export function writeUserConfigDump(
  db: Database,
  version: number,
  userPubkeyhex: string,
  dump: Uint8Array,
): void {
  // Checking first means that a check that throws leaves the stored dump as it was.
  checkTargetMigration(version, VERSION);
  writeConfigDump(db, userPubkeyhex, 'UserConfig', dump);
}
