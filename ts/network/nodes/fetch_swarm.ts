/** Asks the network which nodes store the messages of an account or group. */
import sampleSize from 'lodash/sampleSize.js';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { AbortError } from '../../util/retry';
import { ed25519Str } from '../../util/string';
import { networkTimings } from '../network_timings';
import { retryWhileOnline } from '../retry_while_online';
import { BatchRequests } from '../storage/batch_requests';
import { SwarmForSubRequest } from '../storage/sub_requests/network';
import { findCommonNodes } from './common_nodes';
import { getPoolInMemory, getRandomSnodePool } from './pool';
import type { Snode } from './snode';

const RETRIES = 3;
const LONGEST_PAUSE = 10_000;
const AGREEING_NODES = 2;

/** Returns the nodes of the swarm, or an empty list if the lookup fails. */
export async function requestSnodesForPubkeyFromNetwork(id: string): Promise<Snode[]> {
  try {
    return await retryWhileOnline(() => agreeOnSwarm(id), {
      name: '[snodePool] swarm lookup',
      retries: RETRIES,
      minTimeout: networkTimings.swarmRetryPause,
      maxTimeout: LONGEST_PAUSE,
    });
  } catch (error) {
    log.error(
      `[snodePool] no swarm found for ${ed25519Str(id)}. Error: ${(error as Error).message}`,
    );
    return [];
  }
}

/**
 * Asks two nodes which nodes belong to the swarm, and a third one if they disagree. Returns only nodes that
 * two answers name. Otherwise a single malicious node could make us send our messages to nodes of its choice.
 */
async function agreeOnSwarm(id: string): Promise<Snode[]> {
  const pool = await getRandomSnodePool();
  // Don't retry, because `getRandomSnodePool` has already asked the seed nodes several times.
  if (pool.length === 0) throw new AbortError('no service nodes are known');
  const [first, second, third] = sampleSize(pool, 3);
  const answers = await Promise.allSettled([askNode(id, first, 0), askNode(id, second, 1)]);
  const swarms = answers.flatMap(answer => (answer.status === 'fulfilled' ? [answer.value] : []));
  const isUndisputed = findCommonNodes(swarms, 1).length === findCommonNodes(swarms, 2).length;
  if (!isUndisputed) swarms.push(await askNode(id, third));
  const agreed = findCommonNodes(swarms, AGREEING_NODES);
  if (agreed.length === 0) throw new Error('no two nodes name the same swarm');
  return agreed;
}

/** Asks one node for the swarm. Requests with different path numbers take different onion paths. */
async function askNode(id: string, targetNode: Snode, pathNumber?: number): Promise<Snode[]> {
  if (!PubKey.is05Pubkey(id) && !PubKey.is03Pubkey(id)) {
    throw new Error('invalid pubkey given for swarmFor');
  }
  const [result] = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [new SwarmForSubRequest(id)],
    targetNode,
    timeoutMs: networkTimings.nodeRequestTimeout,
    associatedWith: id,
    method: 'batch',
    pathNumber,
  });
  if (result.code !== 200) throw new Error('Invalid status code');
  const { snodes } = result.body as { snodes?: Snode[] };
  if (!Array.isArray(snodes) || snodes.length === 0) throw new Error('Invalid json');
  // This node could return false keys for the others, to read our requests. So take the keys from our own
  // pool.
  const known = new Map(getPoolInMemory().map(node => [node.pubkey_ed25519, node]));
  return snodes
    .filter(({ ip }) => ip !== '0.0.0.0')
    .map(node => known.get(node.pubkey_ed25519) ?? node);
}
