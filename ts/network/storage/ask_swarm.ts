import { AbortError } from '../../util/retry';
import { networkTimings } from '../network_timings';
import type { Snode } from '../nodes/snode';
import { SnodePool } from '../nodes/snode_pool';
import { retryWhileOnline } from '../retry_while_online';

const RETRIES = 3;
/**
 * The first pause is short, since the retry asks another node. Each further pause is four times as long, to
 * give the network time to recover.
 */
const PAUSE_FACTOR = 4;

/**
 * Calls `ask` with one node of a swarm after another until it succeeds. Asks no node twice while others are
 * left. Gives up after the first failure if there is no network. `what` names the request in log lines.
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
    try {
      const node = await SnodePool.getNodeFromSwarmOrThrow(swarmOf, asked);
      asked.add(node.pubkey_ed25519);
      return await ask(node);
    } catch (error) {
      // Also ask the next node after an `AbortError`, which would end the retries.
      throw error instanceof AbortError ? error.originalError : error;
    }
  };
  return retryWhileOnline(askNext, {
    name: what,
    retries: RETRIES,
    minTimeout: networkTimings.swarmRetryPause,
    factor: PAUSE_FACTOR,
  });
}
