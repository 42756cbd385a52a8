/**
 * Loads the list of service nodes that is shipped with the application. It is used if no seed node answers.
 */
import { getMainProcess } from '../../shared/main_process';
import { log } from '../../util/logger';
import { safeParseWithSchema } from '../../util/schema_validation';
import { ed25519Str } from '../../util/string';
import { NetworkTime } from '../storage/network_time';
import { type ServiceNodeFromSeed, ServiceNodesWithHeightSchema } from './seed_node_schemas';

const SECONDS_PER_BLOCK = 120;

/**
 * Returns the service nodes of the list that is shipped with the application. Leaves out nodes that have
 * probably left the network since then.
 */
export async function loadSnodePoolFromAsset(): Promise<ServiceNodeFromSeed[]> {
  const file = await getMainProcess().call('load-service-nodes-cache');
  if (!file?.text || !file.modifiedAtMs || !Number.isFinite(file.modifiedAtMs)) {
    throw new Error('Failed to load build time snode pool data');
  }
  const parsed = safeParseWithSchema(ServiceNodesWithHeightSchema, parseJson(file.text));
  if (!parsed.success) throw new Error('Failed to parse build time snode pool data');
  const ageSeconds = Math.floor((NetworkTime.now() - file.modifiedAtMs) / 1000);
  const height = parsed.data.height + Math.floor(ageSeconds / SECONDS_PER_BLOCK);
  return parsed.data.service_node_states.filter(node => isStillThere(node, height));
}

function isStillThere(node: ServiceNodeFromSeed, height: number): boolean {
  const unlockHeight = node.requested_unlock_height;
  if (unlockHeight === 0 || unlockHeight > height) return true;
  log.info(
    `loadSnodePoolFromAsset: leaving out ${ed25519Str(node.pubkey_ed25519)}, which unlocks at ${unlockHeight}; the chain is at about ${height}`,
  );
  return false;
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('build time snode pool is not json');
  }
}
