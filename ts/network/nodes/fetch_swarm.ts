/** Asks the network which nodes keep the messages of an account or group. */
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { type FailedAttempt, retry } from '../../util/retry';
import { ed25519Str } from '../../util/string';
import { networkTimings } from '../network_timings';
import { BatchRequests } from '../storage/batch_requests';
import { SwarmForSubRequest } from '../storage/sub_requests/network';
import { getPoolInMemory, getRandomSnode } from './pool';
import type { Snode } from './snode';

const RETRIES = 3;
const LONGEST_PAUSE_ON_A_NODE = 2000;
const LONGEST_PAUSE = 10_000;

/** Empty when nobody could tell. */
export async function requestSnodesForPubkeyFromNetwork(id: string): Promise<Snode[]> {
  const minTimeout = networkTimings.swarmRetryPause;
  try {
    return await retry(
      async () => {
        const node = await getRandomSnode();
        return retry(() => requestSnodesForPubkeyWithTargetNodeRetryable(id, node), {
          retries: RETRIES,
          minTimeout,
          maxTimeout: LONGEST_PAUSE_ON_A_NODE,
          onFailedAttempt: logAttempt('on one node'),
        });
      },
      {
        retries: RETRIES,
        minTimeout,
        maxTimeout: LONGEST_PAUSE,
        onFailedAttempt: logAttempt('on any node'),
      },
    );
  } catch (error) {
    log.error(
      `[snodePool] no swarm found for ${ed25519Str(id)}. Error: ${(error as Error).message}`,
    );
    return [];
  }
}

async function requestSnodesForPubkeyWithTargetNodeRetryable(
  id: string,
  targetNode: Snode,
): Promise<Snode[]> {
  if (!PubKey.is05Pubkey(id) && !PubKey.is03Pubkey(id)) {
    throw new Error('invalid pubkey given for swarmFor');
  }
  const [result] = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [new SwarmForSubRequest(id)],
    targetNode,
    timeoutMs: networkTimings.nodeRequestTimeout,
    associatedWith: id,
    method: 'batch',
    allow401s: false,
  });
  const prefix = 'requestSnodesForPubkeyWithTargetNodeRetryable:';
  if (!result) throw new Error(`${prefix} Invalid result`);
  if (result.code !== 200) throw new Error(`${prefix} Invalid status code`);
  const { snodes } = result.body as { snodes?: Snode[] };
  if (!Array.isArray(snodes) || snodes.length === 0) throw new Error('Invalid json');
  // one node alone could give the others keys of its own, and read what we send them
  const known = new Map(getPoolInMemory().map(node => [node.pubkey_ed25519, node]));
  return snodes
    .filter(({ ip }) => ip !== '0.0.0.0')
    .map(node => known.get(node.pubkey_ed25519) ?? node);
}

function logAttempt(where: string) {
  return ({ error, attemptNumber, retriesLeft }: FailedAttempt) =>
    log.warn(
      `[snodePool] swarm lookup ${where}, attempt #${attemptNumber} failed. ${retriesLeft} retries left... Error: ${error.message}`,
    );
}
