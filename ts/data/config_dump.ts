/** Stores configuration objects in the database, each in the form of bytes, which is called its dump. */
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
  /** Saves the dump of a configuration object. Replaces its previous one. */
  async saveConfigDump(dump: ConfigDumpRow): Promise<void> {
    await channels.saveConfigDump(cleanData(dump));
  },
};
