import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';

/** Never their content: it has the names and keys of everybody we know. */
export async function logDumpForDebugging(
  when: string,
  makeDump: () => Promise<Uint8Array>,
): Promise<void> {
  if (!getFeatureFlag('debugZuvodizuDumps')) return;
  const { length } = await makeDump();
  log.info(`printDumpsForDebugging: ${when}: ${length} bytes`);
}
