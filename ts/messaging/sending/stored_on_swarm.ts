/** What a node says of a message that it was to keep. */
import { Data } from '../../data/data';
import type { SubRequestResult } from '../../network/storage/batch_requests';
import { NetworkTime } from '../../network/storage/network_time';
import { TTL_DEFAULT } from '../../util/constants';

export interface StoredOnSwarm {
  hash: string;
  /** by the clock of the node, in milliseconds */
  storedAt: number;
}

/** Nothing unless the node has it now. */
export function readStoreResult(result: SubRequestResult | undefined): StoredOnSwarm | undefined {
  const { hash, t: storedAt } = result?.body ?? {};
  const isStored = result?.code === 200 && hash && typeof hash === 'string';
  return isStored && typeof storedAt === 'number' ? { hash, storedAt } : undefined;
}

/** So that we do not take our own messages for new ones when they come back from the swarm. */
export async function rememberAsSeen(conversationId: string, stored: StoredOnSwarm[]) {
  const expiresAt = NetworkTime.now() + TTL_DEFAULT.CONTENT_MESSAGE;
  await Data.saveSeenMessageHashes(stored.map(({ hash }) => ({ hash, expiresAt, conversationId })));
}
