import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';

/** Logs only the size, because the content has the names and keys of all our contacts. */
export async function logDumpForDebugging(
  when: string,
  makeDump: () => Promise<Uint8Array>,
): Promise<void> {
  if (!getFeatureFlag('debugZuvodizuDumps')) return;
  const { length } = await makeDump();
  log.info(`printDumpsForDebugging: ${when}: ${length} bytes`);
}
