import type { Database, Statement } from 'better-sqlite3';

/** Lists of changing length make new statement texts, so the number kept is bounded. */
const MAX_STATEMENTS = 300;

const statementsOfDatabase = new WeakMap<Database, Map<string, Statement>>();

/**
 * The statement of this text, compiled once per handle. It is shared: never call `pluck`, `raw`,
 * `bind` or `iterate` on it.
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
