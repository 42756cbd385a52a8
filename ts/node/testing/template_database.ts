/**
 * Creates real, encrypted, empty databases for tests. Each is a copy of a cached template, because the
 * migrations are slow. A new template is made when their code has changed.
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

// Relative to the current folder. `import.meta` would name the wrong folder in benchmarks, which are built
// elsewhere.
const NODE_FOLDER = path.resolve('ts/node');
const CACHE_FOLDER = path.resolve('node_modules/.cache/zelto-database');

export interface TemplateDatabase {
  /** The open database. */
  db: Database;
  /** A temporary user-data folder that contains the database. */
  configDir: string;
  /** Closes the database and deletes the folder. */
  remove(): void;
}

/**
 * Opens a test database. Only one can be open at a time. If the folder already contains a database, opens
 * that one.
 */
export async function openTemplateDatabase(
  configDir = mkdtempSync(path.join(tmpdir(), 'zelto-database-')),
): Promise<TemplateDatabase> {
  const filePath = getFilePath(configDir);
  if (!existsSync(filePath)) await copyTemplateTo(configDir);
  const db = openAndMigrateDatabase(filePath, TEST_KEY);
  if (!db) throw new Error('The template database does not open.');
  // Don't wait for the disk, since tests need no protection against power cuts.
  db.pragma('synchronous = OFF');
  initDbInstanceWith(db);
  const remove = () => {
    closeDbInstance();
    rmSync(configDir, { recursive: true, force: true });
  };
  return { db, configDir, remove };
}

/** Copies the template to a user-data folder without opening it. Returns the path of the database. */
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
  // Several test files may create the template at the same time. Each uses a folder of its own, and the last
  // template is kept.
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
