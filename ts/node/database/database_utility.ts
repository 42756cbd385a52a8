/** Helpers for storage operations and migrations. */
import { isDevProd } from '../../util/env_vars';

export { analyzeQuery } from './analyze_query';
export { assertValidConversationAttributes, formatRowOfConversation } from './conversation_row';
export {
  dropFtsAndTriggers,
  rebuildFtsTable,
  rebuildFtsTableReferencingMessages,
} from './search_index';
export * from './table_names';

/** Matches database keys that are not hexadecimal. The engine always treats these as pass phrases. */
export const NON_HEX = /[^0-9A-Fa-f]/;

export function objectToJSON(data: object): string {
  return JSON.stringify(data);
}

export function jsonToObject<T = Record<string, unknown>>(json: string): T {
  return JSON.parse(json) as T;
}

export function parseJsonRows<T = Record<string, unknown>>(rows: Array<{ json: string }>): T[] {
  return rows.map(row => jsonToObject<T>(row.json));
}

export function arrayStrToJson(list: ReadonlyArray<string>): string {
  return JSON.stringify(list);
}

export function toSqliteBoolean(value: unknown): 0 | 1 {
  return value ? 1 : 0;
}

/** Checks the values for a row. Throws if one is undefined, but only in development. */
export function devAssertValidSQLPayload(table: string, payload: Record<string, unknown>): void {
  if (!isDevProd()) return;
  const unset = Object.keys(payload).filter(key => payload[key] === undefined);
  if (unset.length === 0) return;
  const label = unset.length > 1 ? 'params:' : 'param';
  throw new Error(
    `unexpected type 'undefined' in SQL in payload for '${table}' in ${label} ${unset.join(', ')} `,
  );
}
