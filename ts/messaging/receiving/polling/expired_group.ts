/**
 * Marks a group as expired if its swarm has lost the group's configuration. This happens when no device
 * renews it. The group can't be used any more.
 */
import { SnodePool } from '../../../network/nodes/snode_pool';
import { SnodeNamespace, SnodeNamespaces } from '../../../network/storage/namespaces';
import type {
  NamespaceAndLastHash,
  RetrieveResult,
} from '../../../network/storage/snode_api_retrieve';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { ConvoHub } from '../../conversations/registry';
import { swarmProgress } from './swarm_progress';

/** Whether a node has the group's configuration; "unknown" if it refused the request. */
export type ConfigState = 'stored' | 'missing' | 'unknown';

/**
 * Returns whether a node still has the group's configuration. The node returns only items that are newer than
 * `positions`, the last ones that we have fetched. So an empty response doesn't mean that the configuration
 * is gone.
 */
export function readConfigState(
  positions: NamespaceAndLastHash[],
  results: RetrieveResult[],
): ConfigState {
  const { isGroupConfigNamespace } = SnodeNamespace;
  const ofConfig = results.filter(({ namespace }) => isGroupConfigNamespace(namespace));
  const hasItems = ofConfig.some(({ messages }) => messages?.messages?.length);
  const wasRead = positions.some(
    ({ namespace, lastHash }) => isGroupConfigNamespace(namespace) && lastHash,
  );
  if (hasItems || wasRead) return 'stored';
  return ofConfig.every(({ code }) => code === 200) ? 'missing' : 'unknown';
}

/**
 * Marks the group as expired or not expired. `states` are the answers of all nodes that were polled, because
 * a single node may lag behind.
 */
export async function detectExpiredGroup(
  groupPk: GroupPubkeyType,
  states: ConfigState[],
): Promise<void> {
  const convo = ConvoHub.use().get(groupPk);
  if (!convo) return;
  const group = ed25519Str(groupPk);
  if (states.includes('stored')) {
    if (!convo.getIsExpired03Group()) return;
    log.info(`configs received for group marked as expired: ${group}... Marking it unexpired`);
    convo.setIsExpired03Group(false);
    await convo.commit();
    return;
  }
  const isMissing = states.length > 1 && states.every(state => state === 'missing');
  if (!isMissing || convo.getIsExpired03Group()) return;
  if (await hasAnyNodeKeys(groupPk)) {
    log.info(
      `no node has returned the configuration of group ${group}, but it was fetched before, so the group is not marked as expired`,
    );
    return;
  }
  log.warn(`no node has any configs of group ${group}. Group is expired.`);
  convo.setIsExpired03Group(true);
  await convo.commit();
}

async function hasAnyNodeKeys(groupPk: GroupPubkeyType): Promise<boolean> {
  for (const { pubkey_ed25519 } of await SnodePool.getSwarmFor(groupPk)) {
    if (await swarmProgress.getLastHash(pubkey_ed25519, groupPk, SnodeNamespaces.ClosedGroupKeys)) {
      return true;
    }
  }
  return false;
}
