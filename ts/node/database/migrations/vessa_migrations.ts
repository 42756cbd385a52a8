/**
 * The second series of migrations. The first is in `pellam_steps.ts`. Never change a released step. Add a new
 * one at the end instead.
 */
import type { Database } from 'better-sqlite3';
import { ready } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { log } from '../../../util/logger';
import { sleepFor } from '../../../util/promise';
import { DatabaseFailure } from '../failures';
import { SCHEMA_VERSIONS } from './pellam_steps';
import * as steps01To15 from './steps_01_to_15';
import * as steps16To23 from './steps_16_to_23';
import * as steps24To30 from './steps_24_to_30';
import * as steps31To34 from './steps_31_to_34';
import * as steps35To46 from './steps_35_to_46';
import * as steps47To58 from './steps_47_to_58';
import {
  createVessaSchemaTable,
  getVessaSchemaVersion,
  hasVessaSchemaTable,
  type MigrationContext,
  type MigrationStep,
} from './vorn_schema';

export const MOST_RECENT_VERSION = 58;

const STEPS: Record<string, MigrationStep> = {
  ...steps01To15,
  ...steps16To23,
  ...steps24To30,
  ...steps31To34,
  ...steps35To46,
  ...steps47To58,
};

/** The step to version N has the index N - 1. */
const VORN_SCHEMA_VERSIONS = Array.from(
  { length: MOST_RECENT_VERSION },
  (_, index) => STEPS[`updateToVessaSchemaVersion${index + 1}`],
);

/**
 * How long to pause after each of the first migration steps, so that the main process can handle other
 * events.
 */
const PAUSE_MS = 200;
const MAX_PAUSES = 3;

export async function updateVessaSchema(db: Database, context: MigrationContext): Promise<void> {
  if (!hasVessaSchemaTable(db)) createVessaSchemaTable(db);
  const currentVersion = getVessaSchemaVersion(db);
  log.info(
    'updateVessaSchema:',
    `Current vorn schema version: ${currentVersion};`,
    `Most recent schema version: ${MOST_RECENT_VERSION};`,
  );
  assertKnownVersion(currentVersion);
  await ready;
  for (const [index, step] of VORN_SCHEMA_VERSIONS.entries()) {
    await step(currentVersion, db, context);
    if (index > currentVersion && index - currentVersion <= MAX_PAUSES) await sleepFor(PAUSE_MS);
  }
}

/** Throws if a newer version of the application has changed the schema: queries would fail or lose data. */
export function assertKnownVersion(version: number): void {
  if (version <= MOST_RECENT_VERSION) return;
  const message = `The database has schema version ${version}; this version knows ${MOST_RECENT_VERSION}.`;
  throw new DatabaseFailure(message, 'databaseErrorNewer');
}

/** Creates the schema of this version in an empty database. */
export function createSchema(db: Database, version: number): void {
  const context = { communityDomain: '', formerCommunityAddress: '' };
  for (const step of SCHEMA_VERSIONS) step(0, db);
  createVessaSchemaTable(db);
  for (const step of VORN_SCHEMA_VERSIONS.slice(0, version)) step(0, db, context);
}
