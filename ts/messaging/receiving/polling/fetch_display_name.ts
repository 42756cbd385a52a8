/** While an account is being restored, fetches its display name from its swarm. */
import { UserUtils } from '../../../identity/user';
import type { Snode } from '../../../network/nodes/snode';
import { SnodePool } from '../../../network/nodes/snode_pool';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import { SnodeAPIRetrieve } from '../../../network/storage/snode_api_retrieve';
import { DURATION } from '../../../util/constants';
import { isTestIntegration } from '../../../util/env_vars';
import { NotFoundError } from '../../../util/errors';
import { log } from '../../../util/logger';
import { sleepFor } from '../../../util/promise';
import { ed25519Str, fromBase64ToArray } from '../../../util/string';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../../webworker/wrappers/user_config';
import { type RetrievedMessage, retrieveItemWithNamespace } from './retrieved_items';

const CALLER = '[pollOnceForOurDisplayName]';

/**
 * Resolves to our display name, without storing it. Rejects if no node has it. Call it before the user's
 * configuration is loaded, because it uses the same configuration object and frees it.
 */
export async function pollOnceForOurDisplayName(signal?: AbortSignal): Promise<string> {
  const failIfAborted = (when: string) => {
    if (signal?.aborted) throw new NotFoundError(`${CALLER} aborted ${when}`);
  };
  failIfAborted('right away');
  const us = UserUtils.getOurPubKeyStrFromCache();
  const swarm = await SnodePool.getSwarmFor(us);
  if (swarm.length === 0) throw new Error(`${CALLER} no snode in swarm for ${ed25519Str(us)}`);
  failIfAborted('after selecting nodes to poll from');
  const items = await Promise.any(swarm.map(node => fetchProfile(node, us)));
  failIfAborted('after retrieving user profile config messages');
  const name = await readName(items);
  if (!name) {
    throw new NotFoundError(
      `${CALLER} Got a config message from network but without a displayName...`,
    );
  }
  return name;
}

/** Fetches our profile from one node. Rejects if the node has none, so that another node's answer is used. */
async function fetchProfile(node: Snode, us: string): Promise<RetrievedMessage[]> {
  const request = `pollOnceForOurDisplayName of ${ed25519Str(us)} from snode: ${ed25519Str(node.pubkey_ed25519)}`;
  log.info(`[onboarding] about to ${request} namespaces: ${SnodeNamespaces.UserProfile} `);
  if (isTestIntegration()) await sleepFor(2 * DURATION.SECONDS);
  const results = await SnodeAPIRetrieve.retrieveNextMessagesNoRetries(
    node,
    us,
    [{ lastHash: '', namespace: SnodeNamespaces.UserProfile }],
    us,
    null,
    false,
  );
  const items = retrieveItemWithNamespace(results);
  if (items.length === 0) throw new NotFoundError(`${request}  no results from user profile`);
  return items;
}

async function readName(items: RetrievedMessage[]): Promise<string | null> {
  try {
    const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
    await UserConfigWrapperActions.init(privKeyBytes, null);
    await UserConfigWrapperActions.merge(
      items.map(({ data, hash }) => ({ data: fromBase64ToArray(data), hash })),
    );
    return getCachedUserConfig().name;
  } catch (error) {
    log.warn(`${CALLER} the profile cannot be read:`, (error as Error)?.message);
    return null;
  } finally {
    await UserConfigWrapperActions.free();
  }
}
