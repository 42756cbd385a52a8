import type { Database, RunResult, Statement } from 'better-sqlite3';
import { log } from '../../util/logger';

const SLOW_QUERY_MS = 500;
const TAG = '[QUERY PLAN]: ';

/**
 * Matches the slow steps of a query plan: reading a whole table, and sorting without an index. Ignores
 * virtual tables, which are only lists of ids, and subqueries, whose steps are listed separately.
 */
export const COSTLY_STEP = /^SCAN (?!.*VIRTUAL TABLE |\(subquery)|TEMP B-TREE/;

/**
 * How many prepared statements are cached. Some queries have several variants, for example one for each set
 * of columns.
 */
const MAX_STATEMENTS = 300;

const statementsOfDatabase = new WeakMap<Database, Map<string, Statement>>();

type Parameters = Record<string, unknown> | ReadonlyArray<unknown>;

/**
 * Runs a statement. With ANALYZE_QUERIES=1 it also logs the query plan if the statement is slow, scans a
 * table or sorts without an index. With FORCE_ANALYZE_ALL_QUERIES=1 it logs every plan.
 */
export function analyzeQuery(
  db: Database,
  query: string,
  params: Parameters,
  forceAnalyzeThisQuery = false,
) {
  const statement = prepareCached(db, query);

  function runMeasured<T>(execute: () => T): T {
    const start = performance.now();
    const result = execute();
    const tookMs = performance.now() - start;
    if (isAnalyzing()) reportPlan(db, query, params, tookMs, forceAnalyzeThisQuery);
    return result;
  }

  return {
    all: <Row = Record<string, unknown>>() => runMeasured(() => statement.all(params) as Row[]),
    get: <Row = Record<string, unknown>>() =>
      runMeasured(() => statement.get(params) as Row | undefined),
    run: (): RunResult => runMeasured(() => statement.run(params)),
  };
}

/**
 * Returns the prepared statement for an SQL text from a cache. Callers share it, so never call `pluck`,
 * `raw`, `bind` or `iterate` on it.
 */
function prepareCached(db: Database, sql: string): Statement {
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

function isAnalyzing(): boolean {
  return process.env.ANALYZE_QUERIES === '1' || isReportingAll();
}

function isReportingAll(): boolean {
  return process.env.FORCE_ANALYZE_ALL_QUERIES === '1';
}

function reportPlan(
  db: Database,
  query: string,
  params: Parameters,
  tookMs: number,
  isForced: boolean,
): void {
  try {
    const plan = db.prepare(`EXPLAIN QUERY PLAN ${query}`).all(params) as Array<{ detail: string }>;
    const isCostly = plan.some(({ detail }) => COSTLY_STEP.test(detail));
    if (!isForced && !isCostly && tookMs <= SLOW_QUERY_MS && !isReportingAll()) return;
    log.info(
      `${TAG}\u26A0\uFE0F PERFORMANCE WARNING: Query uses table scan or temp b-tree or was slow and took ${tookMs}ms`,
    );
    log.info(`${TAG}Query: ${query.replace(/\s+/g, ' ').trim()}`);
    log.info(`${TAG}Params: ${describeParameters(params)}`);
    log.info(`${TAG}Execution plan:`);
    for (const { detail } of plan) log.info(`${TAG}\t${detail}`);
    log.info(`${TAG}\t------`);
  } catch (error) {
    log.error('\tFailed to analyze query:', (error as Error).message, (error as Error).stack);
  }
}

/**
 * Describes the parameters for the log by name and length only, because their values are messages and keys.
 */
function describeParameters(params: Parameters): string {
  return Object.entries(params)
    .map(([name, value]) => `${name} (${describeValue(value)})`)
    .join(', ');
}

function describeValue(value: unknown): string {
  if (typeof value === 'string') return `text of ${value.length}`;
  if (value instanceof Uint8Array) return `${value.length} bytes`;
  return value === null ? 'null' : typeof value;
}
