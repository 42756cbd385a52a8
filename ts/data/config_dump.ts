/** Loads and saves the states of the configuration objects. */
import type { ConfigDumpRow } from '../shared/sql_operations';
import { channels, forwardTo } from './channels';
import { cleanData } from './data_utils';

export const ConfigDumpData = {
  ...forwardTo(
    'getByVariantAndPubkey',
    'getAllDumpsWithData',
    'getAllDumpsWithoutData',
    'getAllDumpsWithoutDataFor',
    'deleteDumpFor',
  ),
  /** Saves a state. Replaces the previous one of the same owner and variant. */
  async saveConfigDump(dump: ConfigDumpRow): Promise<void> {
    await channels.saveConfigDump(cleanData(dump));
  },
};
