import { log } from '../../util/logger';
import { AbortError, retry } from '../../util/retry';
import { networkTimings } from '../network_timings';
import type { Snode } from '../nodes/snode';
import { SnodePool } from '../nodes/snode_pool';

const RETRIES = 3;
/** The next node can be asked soon. If it fails too, the network may need a moment. */
const PAUSE_FACTOR = 4;

/**
 * Asks the nodes of a swarm one after the other until `ask` succeeds. No node is asked twice while others are
 * left, so that a single bad node costs one attempt. Every failure is followed by another attempt, also one
 * that is final for its node. `what` names the request in the log.
 */
export function askSwarm<T>(
  swarmOf: string,
  what: string,
  ask: (node: Snode) => Promise<T>,
  signal?: AbortSignal,
): Promise<T> {
  const asked = new Set<string>();
  const askNext = async () => {
    if (signal?.aborted) throw new AbortError(`${what} was stopped`);
    const node = await SnodePool.getNodeFromSwarmOrThrow(swarmOf, asked);
    asked.add(node.pubkey_ed25519);
    try {
      return await ask(node);
    } catch (error) {
      throw error instanceof AbortError ? error.originalError : error;
    }
  };
  return retry(askNext, {
    retries: RETRIES,
    minTimeout: networkTimings.swarmRetryPause,
    factor: PAUSE_FACTOR,
    onFailedAttempt: ({ error, attemptNumber, retriesLeft }) =>
      log.warn(
        `${what} attempt #${attemptNumber} failed. ${retriesLeft} retries left... Error: ${error.message}`,
      ),
  });
}
