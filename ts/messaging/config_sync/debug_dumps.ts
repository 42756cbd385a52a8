import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';

/**
 * Logs the size of a saved configuration object (a dump), but not its content, which has the names and keys
 * of all our contacts.
 */
export async function logDumpForDebugging(
  when: string,
  makeDump: () => Promise<Uint8Array>,
): Promise<void> {
  if (!getFeatureFlag('debugZuvodizuDumps')) return;
  const { length } = await makeDump();
  log.info(`printDumpsForDebugging: ${when}: ${length} bytes`);
}
