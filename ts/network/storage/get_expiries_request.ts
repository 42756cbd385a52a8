/** Asks our swarm when it will delete messages. */
import sample from 'lodash/sample.js';
import { getOurPubKeyStrFromStorage } from '../../data/storage';
import { log } from '../../util/logger';
import type { Snode } from '../nodes/snode';
import { SnodePool } from '../nodes/snode_pool';
import { askSwarm } from './ask_swarm';
import { BatchRequests } from './batch_requests';
import { NetworkTime } from './network_time';
import { GetExpiriesFromNodeSubRequest } from './sub_requests/expire';

interface FetchedExpiry {
  messageHash: string;
  fetchedExpiry: number;
}

const GET_EXPIRIES_TIMEOUT = 10_000;

/**
 * Returns when our swarm will delete these messages. For messages that the swarm no longer has, returns the
 * current time.
 */
export async function getExpiriesFromSnode({
  messagesHashes,
}: {
  messagesHashes: string[];
}): Promise<FetchedExpiry[]> {
  const ourPubKey = getOurPubKeyStrFromStorage();
  if (!ourPubKey) {
    log.error('[getExpiriesFromSnode] No pubkey found', messagesHashes);
    return [];
  }
  const expiries = await askSwarm(ourPubKey, '[getExpiriesFromSnode] get expiries', node =>
    getExpiriesFromNodesNoRetries(node, ourPubKey, messagesHashes),
  );
  const now = NetworkTime.now();
  return messagesHashes.map(messageHash => ({
    messageHash,
    fetchedExpiry: expiries.get(messageHash) ?? now,
  }));
}

/**
 * Asks a node for the expiry times of messages. Nodes do not sign this answer. So if the node does not have
 * some of the messages, asks a second node about these.
 */
async function getExpiriesFromNodesNoRetries(
  firstNode: Snode,
  ourPubKey: string,
  messagesHashes: string[],
) {
  const expiries = await askNode(firstNode, ourPubKey, messagesHashes);
  const missing = messagesHashes.filter(hash => !expiries.has(hash));
  if (missing.length === 0) return expiries;
  const others = (await SnodePool.getSwarmFor(ourPubKey)).filter(
    ({ pubkey_ed25519 }) => pubkey_ed25519 !== firstNode.pubkey_ed25519,
  );
  const secondNode = sample(others);
  if (!secondNode) throw new Error('no second node can tell whether the messages are gone');
  return new Map([...expiries, ...(await askNode(secondNode, ourPubKey, missing))]);
}

async function askNode(
  targetNode: Snode,
  ourPubKey: string,
  messagesHashes: string[],
): Promise<Map<string, number>> {
  const request = new GetExpiriesFromNodeSubRequest({ messagesHashes, getNow: NetworkTime.now });
  const [{ code, body }] = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [request],
    targetNode,
    associatedWith: ourPubKey,
    method: 'batch',
    timeoutMs: GET_EXPIRIES_TIMEOUT,
  });
  if (code !== 200) throw new Error(`getExpiriesFromNodesNoRetries result is not 200 but ${code}`);
  const { expiries } = body as { expiries?: Record<string, unknown> };
  if (!expiries) {
    throw new Error(`expiries are missing in the answer for ${JSON.stringify(messagesHashes)}`);
  }
  // A message whose expiry has passed counts as missing, too.
  const now = NetworkTime.now();
  return new Map(
    Object.entries(expiries).filter(
      (pair): pair is [string, number] => Number.isFinite(pair[1]) && Number(pair[1]) > now,
    ),
  );
}
