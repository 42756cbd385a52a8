/** Runs the database operations that pages call. */
import type { MainHandlers } from '../../../runtime/channel/handlers';
import type { AppContract } from '../../shared/contract';
import { isSqlOperationName, SQL_OPERATIONS } from '../../shared/sql_operations';
import { log } from '../../util/logger';
import { runWithRepair } from './mend_damage';
import { sqlNode } from './sql';

export function initializeSqlChannel(
  main: Pick<MainHandlers<AppContract, unknown>, 'handle'>,
): void {
  main.handle('sql-channel', (_window, callId, name, args) => callSqlOperation(callId, name, args));
}

/**
 * Runs a database operation for a page. Drops additional arguments, because some operations have optional
 * parameters that only the main process may use. `callId` is only for the log.
 */
export async function callSqlOperation(
  callId: number,
  name: string,
  args: unknown[],
): Promise<unknown> {
  try {
    if (!isSqlOperationName(name)) {
      throw new Error(`sql channel: ${name} is not an available function`);
    }
    const run = sqlNode[name] as (...args: unknown[]) => unknown;
    return await runWithRepair(() => run(...args.slice(0, SQL_OPERATIONS[name])));
  } catch (error) {
    log.error(
      `sql channel error with call ${name} (${callId}): ${(error as Error).stack ?? error}`,
    );
    throw error;
  }
}
