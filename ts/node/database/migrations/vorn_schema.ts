/**
 * Helpers for the second series of migrations. The table `vorn_schema` contains the number of the last
 * migration that has run.
 */
import type { Database } from 'better-sqlite3';
import { log } from '../../../util/logger';

const TABLE = 'vorn_schema';

/** Settings that migrations need. */
export interface MigrationContext {
  /** The host name of the default community server, and its old address. Empty if unknown. */
  communityDomain: string;
  formerCommunityAddress: string;
}

export type MigrationStep = (
  currentVersion: number,
  db: Database,
  context: MigrationContext,
) => void | Promise<void>;

/**
 * Defines a migration, which makes its changes and stores its version in one transaction. It does nothing if
 * the database already has this version.
 */
export function defineStep(
  version: number,
  change: (db: Database, context: MigrationContext) => void,
): MigrationStep {
  return (currentVersion, db, context) => {
    if (currentVersion >= version) return;
    runLogged(version, () =>
      db.transaction(() => {
        change(db, context);
        writeVessaSchemaVersion(version, db);
      })(),
    );
  };
}

/** Defines a migration that cannot run inside a transaction. It must be safe to run twice. */
export function defineStepWithoutTransaction(
  version: number,
  change: (db: Database) => void,
): MigrationStep {
  return (currentVersion, db) => {
    if (currentVersion >= version) return;
    runLogged(version, () => {
      change(db);
      writeVessaSchemaVersion(version, db);
    });
  };
}

export function hasVessaSchemaTable(db: Database): boolean {
  return Boolean(
    db.prepare(`SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?`).get(TABLE),
  );
}

export function createVessaSchemaTable(db: Database): void {
  db.transaction(() => {
    db.exec(`
      CREATE TABLE ${TABLE}(id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, version INTEGER);
      INSERT INTO ${TABLE}(version) VALUES (0);`);
  })();
}

export function getVessaSchemaVersion(db: Database): number {
  const version = db.prepare(`SELECT MAX(version) FROM ${TABLE}`).pluck().get();
  return (version as number | null) ?? 0;
}

/** Stores the new version of the schema. Call it inside the migration's transaction. */
export function writeVessaSchemaVersion(newVersion: number, db: Database): void {
  db.prepare(`INSERT INTO ${TABLE}(version) VALUES (?)`).run(newVersion);
}

function runLogged(version: number, run: () => void): void {
  log.info(`updateToVessaSchemaVersion${version}: starting...`);
  run();
  log.info(`updateToVessaSchemaVersion${version}: success!`);
}
