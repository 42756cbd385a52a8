/** Swarms forget what nobody renews: a group whose configuration is gone can no longer be used. */
import { SnodePool } from '../../../network/nodes/snode_pool';
import { SnodeNamespace, SnodeNamespaces } from '../../../network/storage/namespaces';
import type { NamespaceAndLastHash } from '../../../network/storage/snode_api_retrieve';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { ConvoHub } from '../../conversations/registry';
import type { RetrievedMessage } from './retrieved_items';
import { getSwarmPollingInstance } from './swarm_poller';

/** `positions` is how far the node had been read, `items` what it gave now. */
export async function detectExpiredGroup(
  groupPk: GroupPubkeyType,
  edkey: string,
  positions: NamespaceAndLastHash[],
  items: RetrievedMessage[],
): Promise<void> {
  const convo = ConvoHub.use().get(groupPk);
  if (!convo) return;
  const hasConfig =
    positions.some(
      ({ namespace, lastHash }) => SnodeNamespace.isGroupConfigNamespace(namespace) && lastHash,
    ) || items.some(({ namespace }) => SnodeNamespace.isGroupConfigNamespace(namespace));
  const group = ed25519Str(groupPk);
  if (hasConfig) {
    if (!convo.getIsExpired03Group()) return;
    log.info(`configs received for group marked as expired: ${group}... Marking it unexpired`);
    convo.setIsExpired03Group(false);
    await convo.commit();
    return;
  }
  if (await hasAnyNodeKeys(groupPk)) {
    log.info(
      `no configs of group ${group} on one node, but another node has a config hash already`,
    );
    return;
  }
  log.warn(
    `no configs before and after fetch of group: ${group} from snode ${ed25519Str(edkey)}, and no other snode have one either. Group is expired.`,
  );
  if (convo.getIsExpired03Group()) return;
  convo.setIsExpired03Group(true);
  await convo.commit();
}

async function hasAnyNodeKeys(groupPk: GroupPubkeyType): Promise<boolean> {
  for (const { pubkey_ed25519 } of await SnodePool.getSwarmFor(groupPk)) {
    const poller = getSwarmPollingInstance();
    if (await poller.getLastHash(pubkey_ed25519, groupPk, SnodeNamespaces.ClosedGroupKeys)) {
      return true;
    }
  }
  return false;
}
