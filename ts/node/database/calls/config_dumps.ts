/** Stores the configuration objects of the account and its groups, each as bytes: its dump. */

import { CONFIG_DUMP_TABLE } from '../../../shared/config_records';
import type { ConfigDumpKey, ConfigDumpRow } from '../../../shared/sql_operations';
import { analyzeQuery } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';

export const configDumpData = {
  getByVariantAndPubkey(variant: string, publicKey: string): ConfigDumpRow[] {
    return find<ConfigDumpRow>(
      'publicKey, variant, data',
      'WHERE publicKey = $publicKey AND variant = $variant',
      { publicKey, variant },
    );
  },
  getAllDumpsWithData: (): ConfigDumpRow[] => find('publicKey, variant, data'),
  // Leaves out the bytes, so that finding out which dumps exist doesn't load them.
  getAllDumpsWithoutData: (): ConfigDumpKey[] => find('publicKey, variant'),
  getAllDumpsWithoutDataFor: (publicKey: string): ConfigDumpKey[] =>
    find('publicKey, variant', 'WHERE publicKey = $publicKey', { publicKey }),
  // Replaces a row with the same unique key, so the data must be the complete dump and not a
  // change to it.
  saveConfigDump({ publicKey, variant, data }: ConfigDumpRow): void {
    const query = `INSERT OR REPLACE INTO ${CONFIG_DUMP_TABLE} (publicKey, variant, data)
      VALUES ($publicKey, $variant, $data)`;
    analyzeQuery(assertGlobalInstance(), query, { publicKey, variant, data }).run();
  },
  // Deletes the dumps of all variants under this key. If there are none, nothing happens.
  deleteDumpFor(publicKey: string): void {
    const query = `DELETE FROM ${CONFIG_DUMP_TABLE} WHERE publicKey = $publicKey`;
    analyzeQuery(assertGlobalInstance(), query, { publicKey }).run();
  },
};

/**
 * Columns and condition become part of the SQL text, so pass only fixed strings and put values
 * into the params. Row isn't checked against the columns, so the two must be kept in step by hand.
 */
function find<Row>(columns: string, condition = '', params: Record<string, string> = {}): Row[] {
  const query = `SELECT ${columns} FROM ${CONFIG_DUMP_TABLE} ${condition}`;
  return analyzeQuery(assertGlobalInstance(), query, params).all<Row>();
}
