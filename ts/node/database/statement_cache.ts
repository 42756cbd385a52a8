import type { Database, Statement } from 'better-sqlite3';

/** Limits the cache, because some statements have many variants, such as lists of different lengths. */
const MAX_STATEMENTS = 300;

const statementsOfDatabase = new WeakMap<Database, Map<string, Statement>>();

/**
 * Returns the prepared statement for an SQL text from a cache. Callers share it, so never call `pluck`,
 * `raw`, `bind` or `iterate` on it.
 */
export function prepareCached(db: Database, sql: string): Statement {
  let statements = statementsOfDatabase.get(db);
  if (!statements) {
    statements = new Map();
    statementsOfDatabase.set(db, statements);
  }
  const known = statements.get(sql);
  if (known) return known;
  const statement = db.prepare(sql);
  if (statements.size >= MAX_STATEMENTS) {
    statements.delete(statements.keys().next().value as string);
  }
  statements.set(sql, statement);
  return statement;
}
