/**
 * A real, encrypted and empty database for tests. The migrations run once for each state of their
 * code; every test gets a copy of the file that they made.
 */
import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Database } from 'better-sqlite3';
import { openAndMigrateDatabase, updateSchema } from '../database/migrations/pellam_migrations';
import { closeDbInstance, initDbInstanceWith } from '../database/sql_instance';

export const TEST_KEY = '0123456789abcdef'.repeat(4);

// from the checkout, where tests run; benchmarks come here built, from another folder
const NODE_FOLDER = path.resolve('ts/node');
const CACHE_FOLDER = path.resolve('node_modules/.cache/zelto-database');

export interface TemplateDatabase {
  /** the published handle */
  db: Database;
  /** a user-data folder of its own, with the file where the application has it */
  configDir: string;
  /** closes the handle and removes the folder */
  remove(): void;
}

/**
 * Only one can be open at a time, as in the application. A folder that was used before goes on as it was
 * left.
 */
export async function openTemplateDatabase(
  configDir = mkdtempSync(path.join(tmpdir(), 'zelto-database-')),
): Promise<TemplateDatabase> {
  const filePath = getFilePath(configDir);
  if (!existsSync(filePath)) await copyTemplateTo(configDir);
  const db = openAndMigrateDatabase(filePath, TEST_KEY);
  if (!db) throw new Error('The template database does not open.');
  // a test has nothing to lose when the power fails
  db.pragma('synchronous = OFF');
  initDbInstanceWith(db);
  const remove = () => {
    closeDbInstance();
    rmSync(configDir, { recursive: true, force: true });
  };
  return { db, configDir, remove };
}

/** Puts the closed file where the application has it in its user-data folder. */
export async function copyTemplateTo(configDir: string): Promise<string> {
  const filePath = getFilePath(configDir);
  mkdirSync(path.dirname(filePath), { recursive: true });
  copyFileSync(await prepareTemplate(), filePath);
  return filePath;
}

const getFilePath = (configDir: string) => path.join(configDir, 'sql', 'db.sqlite');

async function prepareTemplate(): Promise<string> {
  const template = path.join(CACHE_FOLDER, `${hashMigrations()}.sqlite`);
  if (existsSync(template)) return template;
  mkdirSync(CACHE_FOLDER, { recursive: true });
  // several test files may come here at once: each makes its own, and the last one stays
  const folder = mkdtempSync(path.join(CACHE_FOLDER, 'new-'));
  const unfinished = path.join(folder, 'db.sqlite');
  const db = openAndMigrateDatabase(unfinished, TEST_KEY);
  if (!db) throw new Error('A new database does not open.');
  await updateSchema(db, { communityDomain: '', formerCommunityAddress: '' });
  db.close();
  const outdated = readdirSync(CACHE_FOLDER).filter(
    name => name.endsWith('.sqlite') && name !== path.basename(template),
  );
  for (const name of outdated) rmSync(path.join(CACHE_FOLDER, name), { force: true });
  renameSync(unfinished, template);
  rmSync(folder, { recursive: true });
  return template;
}

function hashMigrations(): string {
  const hash = createHash('sha256');
  for (const folder of ['database', 'database/migrations']) {
    const names = readdirSync(path.join(NODE_FOLDER, folder)).filter(
      name => name.endsWith('.ts') && !name.includes('.test.'),
    );
    for (const name of names.sort()) {
      hash.update(readFileSync(path.join(NODE_FOLDER, folder, name)));
    }
  }
  return hash.digest('hex').slice(0, 16);
}
