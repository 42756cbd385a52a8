/** Measures changing the application password, during which everything else waits. */
import {
  closeSync,
  copyFileSync,
  fsyncSync,
  mkdtempSync,
  openSync,
  rmSync,
  statSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createOrUpdateItem } from '../ts/node/database/calls/items';
import { getDatabaseFilePath } from '../ts/node/database/database_files';
import { close, initializeSql, setSQLPassword } from '../ts/node/database/lifecycle';
import { assertGlobalInstance } from '../ts/node/database/sql_instance';
import { measureSync } from './measure';
import type { Row } from './row';

/**
 * Divided by the item size, this gives 2,000 filler items.
 */
const SIZE = 200_000_000;
const ITEM_SIZE = 100_000;
const ROUNDS = 5;

/**
 * Fills an encrypted database in a temporary folder, then alternates between changing its password
 * and copying its file. The copy shows how long the disk needs for the same number of bytes.
 */
export async function benchPassword(): Promise<Row[]> {
  const configDir = mkdtempSync(path.join(tmpdir(), 'zelto-bench-password-'));
  try {
    await initializeSql({ configDir, key: '0123456789abcdef'.repeat(4) });
    const filePath = getDatabaseFilePath()!;
    fill();
    const changes: number[] = [];
    const copies: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      // The password differs in each round, so no round sets the one that is already in use.
      changes.push(measureSync(() => setSQLPassword(`password ${round}`)));
      // From the second round on, this overwrites the copy of the round before, so at most one
      // copy takes up space.
      copies.push(measureSync(() => copyToDisk(filePath, path.join(configDir, 'copy'))));
    }
    const [ours, beside] = [Math.min(...changes), Math.min(...copies)];
    const megabytes = Math.round(statSync(filePath).size / 1e6);
    return [
      {
        what: `change the password of a database of ${megabytes} MB`,
        ours: `${Math.round(ours)} ms`,
        beside: `${Math.round(beside)} ms to copy the file`,
        ratio: ours / beside,
        aim: 15,
      },
    ];
  } finally {
    // Runs after a failure, too. The database is closed before its folder is deleted, and the
    // large files don't stay in the temporary folder.
    close();
    rmSync(configDir, { recursive: true, force: true });
  }
}

/**
 * Writes the items in one transaction, so there is one commit instead of 2,000. `db.transaction`
 * returns a function, which the last pair of parentheses calls.
 */
function fill(): void {
  const db = assertGlobalInstance();
  db.transaction(() => {
    for (let index = 0; index < SIZE / ITEM_SIZE; index += 1) {
      createOrUpdateItem({ id: `filler ${index}`, value: 'x'.repeat(ITEM_SIZE) });
    }
  })();
  // Moves the write-ahead log into the main file and empties the log. Otherwise the size and the
  // copy, which look at the main file alone, could miss data.
  db.pragma('wal_checkpoint(TRUNCATE)');
}

/** Copies a file and waits until the copy would survive a power cut, as changing the password does. */
function copyToDisk(from: string, to: string): void {
  copyFileSync(from, to);
  // Opens for writing without emptying the file, which `w` would do.
  const file = openSync(to, 'r+');
  fsyncSync(file);
  closeSync(file);
}
