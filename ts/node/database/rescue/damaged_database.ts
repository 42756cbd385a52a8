/** Reads the schema version and the rows of each table from a damaged database. */
import { MOST_RECENT_VERSION } from '../migrations/vessa_migrations';
import type { EncryptedPages } from './encrypted_pages';
import { findLeaves, type Row, readRows } from './table_pages';

/** The first page of the table that lists all tables. */
const SCHEMA_ROOT = 1;

export const VERSION_TABLE = 'vorn_schema';

export class DamagedDatabase {
  private readonly leaves: Map<number, number[]>;
  private readonly roots = new Map<string, number>();

  constructor(private readonly pages: EncryptedPages) {
    this.leaves = findLeaves(this.pages);
    for (const { values } of this.readTree(SCHEMA_ROOT)) {
      const [type, name, , root] = values;
      if (type === 'table') this.roots.set(String(name), Number(root));
    }
  }

  getVersion(): number {
    const versions = [...this.readTable(VERSION_TABLE, 0)].map(({ values }) => Number(values[1]));
    return versions.length > 0 ? Math.max(...versions) : MOST_RECENT_VERSION;
  }

  /**
   * Returns the readable rows of a table. `usualRoot` is the page where the table begins in a new database.
   * It is used if the damaged file no longer says where the table begins.
   */
  readTable(name: string, usualRoot: number): Generator<Row> {
    return this.readTree(this.roots.get(name) ?? usualRoot);
  }

  private *readTree(root: number): Generator<Row> {
    for (const leaf of this.leaves.get(root) ?? []) yield* readRows(this.pages, leaf);
  }
}
