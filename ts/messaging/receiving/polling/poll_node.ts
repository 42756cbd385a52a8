/** Fetches the new items of a swarm from one of its nodes. */
import { UserUtils } from '../../../identity/user';
import type { Snode } from '../../../network/nodes/snode';
import type { SnodeNamespaces } from '../../../network/storage/namespaces';
import { SnodeAPIRetrieve } from '../../../network/storage/snode_api_retrieve';
import type { ConversationTypeEnum } from '../../../shared/conversation_records';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { UserGenericWrapperActions } from '../../../webworker/wrappers/user_generic';
import { requiredUserVariants } from '../../config_sync/user_objects';
import { type ConfigState, readConfigState } from './expired_group';
import { type RetrievedMessage, retrieveItemWithNamespace } from './retrieved_items';
import { type Cursor, swarmProgress } from './swarm_progress';

export interface NodeAnswer {
  items: RetrievedMessage[];
  /**
   * Where the next poll of this node continues. Saved only after the items have been handled, so that a crash
   * loses none.
   */
  cursors: Cursor[];
  /** Whether the node still has the group's configuration. */
  configState: ConfigState;
  /** `cursorResetCount` at the time of the request. If it has changed since, the answer is outdated. */
  resetsAtStart: number;
}

/** The hashes of the current configuration, for each account and group. */
const hashesToBump = new Map<string, string[]>();

/**
 * Fetches the new items from this node. Returns undefined if the node has failed. Never rejects. Requests with
 * different path numbers take different onion paths.
 */
export async function pollNodeForKey(
  node: Snode,
  key: string,
  namespaces: SnodeNamespaces[],
  kind: ConversationTypeEnum,
  pathNumber?: number,
): Promise<NodeAnswer | undefined> {
  try {
    return await askNode(node, key, namespaces, kind, pathNumber);
  } catch (error) {
    log.warn('SwarmPolling: pollNodeForKey failed with:', (error as Error)?.message);
    return undefined;
  }
}

async function askNode(
  node: Snode,
  key: string,
  namespaces: SnodeNamespaces[],
  kind: ConversationTypeEnum,
  pathNumber?: number,
): Promise<NodeAnswer> {
  const edkey = node.pubkey_ed25519;
  const resetsAtStart = swarmProgress.cursorResetCount(key);
  const positions = await Promise.all(
    namespaces.map(async namespace => ({
      namespace,
      lastHash: await swarmProgress.getLastHash(edkey, key, namespace),
    })),
  );
  const results = await SnodeAPIRetrieve.retrieveNextMessagesNoRetries(
    node,
    key,
    positions,
    UserUtils.getOurPubKeyStrFromCache(),
    hashesToBump.get(key) ?? [],
    kind === 'groupv2',
    pathNumber,
  );
  // Read the hashes only after an answer, because the configuration counts this as a poll. It is uploaded again
  // if the last poll was so long ago that the swarm has deleted it.
  hashesToBump.set(key, await getHashesToBump(key));
  const items = retrieveItemWithNamespace(results);

  const newest = new Map(items.map(item => [item.namespace, item]));
  const cursors = [...newest.values()].map(
    ({ namespace, hash, expiration }): Cursor => ({
      ...{ edkey, pubkey: key, resetsAtStart },
      ...{ namespace, hash, expiration },
    }),
  );
  return { items, cursors, configState: readConfigState(positions, results), resetsAtStart };
}

/**
 * Returns the hashes of the current configuration. The next poll extends their expiry, so that the swarm keeps
 * them.
 */
async function getHashesToBump(key: string): Promise<string[]> {
  if (PubKey.is03Pubkey(key)) return MetaGroupWrapperActions.activeHashes(key);
  const hashes = await Promise.all(
    requiredUserVariants.map(async variant => {
      try {
        return await UserGenericWrapperActions.activeHashes(variant);
      } catch {
        log.warn(`SwarmPolling: failed to get activeHashes for user variant ${variant}`);
        return [];
      }
    }),
  );
  return hashes.flat();
}
