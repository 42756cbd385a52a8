/** A node's answer when it has stored a message. */
import { Data } from '../../data/data';
import type { SubRequestResult } from '../../network/storage/batch_requests';
import { NetworkTime } from '../../network/storage/network_time';
import { TTL_DEFAULT } from '../../util/constants';

export interface StoredOnSwarm {
  hash: string;
  /** By the clock of the node, in milliseconds. */
  storedAt: number;
}

/** Returns undefined if the node has not stored the message. */
export function readStoreResult(result: SubRequestResult | undefined): StoredOnSwarm | undefined {
  const { hash, t: storedAt } = result?.body ?? {};
  const isStored = result?.code === 200 && hash && typeof hash === 'string';
  return isStored && typeof storedAt === 'number' ? { hash, storedAt } : undefined;
}

/** Marks our own messages as seen, so that polling the swarm does not handle them as new ones. */
export async function rememberAsSeen(conversationId: string, stored: StoredOnSwarm[]) {
  const expiresAt = NetworkTime.now() + TTL_DEFAULT.CONTENT_MESSAGE;
  await Data.saveSeenMessageHashes(stored.map(({ hash }) => ({ hash, expiresAt, conversationId })));
}
