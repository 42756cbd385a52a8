/**
 * Looks up the account that belongs to a registered name. On the blockchain, the account is encrypted with a
 * key derived from the name, so only those who know the name can find it.
 */
import sampleSize from 'lodash/sampleSize.js';
import { getSodiumRenderer } from '../../identity';
import { NotFoundError, SnodeResponseError } from '../../util/errors';
import { log } from '../../util/logger';
import { retry } from '../../util/retry';
import { fromBase64ToArray, fromUInt8ArrayToBase64, toHex } from '../../util/string';
import { networkTimings } from '../network_timings';
import type { Snode } from '../nodes/snode';
import { SnodePool } from '../nodes/snode_pool';
import { BatchRequests } from './batch_requests';
import { TnsResolveSubRequest } from './sub_requests/network';

const HASH_BYTES = 32;
const NONCE_BYTES = 24;
/** Several nodes must agree, since a malicious one could return its own account. */
const ASKED_NODES = 3;
const AGREEING_NODES = 2;
const RETRIES = 2;

export const TNSResolve = {
  /** The format of names. They are not case-sensitive. */
  tnsNameRegex: '^[A-Za-z0-9_](?:[A-Za-z0-9_-]{0,62}[A-Za-z0-9_])?$',
  getVessaIDForTnsName,
};

async function getVessaIDForTnsName(name: string): Promise<string> {
  const sodium = await getSodiumRenderer();
  const writtenName = name.toLowerCase();
  const nameHash = sodium.crypto_generichash(HASH_BYTES, writtenName, null);
  const entry = await findEntry(fromUInt8ArrayToBase64(nameHash));
  if (entry === null) throw new NotFoundError('no account is registered under this name');
  const bytes = fromBase64ToArray(entry);
  const accountId = sodium.crypto_aead_xchacha20poly1305_ietf_decrypt(
    null,
    bytes.subarray(NONCE_BYTES),
    null,
    bytes.subarray(0, NONCE_BYTES),
    sodium.crypto_generichash(HASH_BYTES, `account of ${writtenName}`, null),
  );
  return toHex(accountId);
}

/** Returns the blockchain's entry for a name, or null if the name is not registered. */
async function findEntry(nameHash: string): Promise<string | null> {
  try {
    return await retry(() => agreeOnEntry(nameHash), {
      name: 'name lookup',
      retries: RETRIES,
      minTimeout: networkTimings.swarmRetryPause,
    });
  } catch (error) {
    log.warn('a name could not be looked up:', (error as Error).message);
    throw new SnodeResponseError('the nodes could not be asked for the name');
  }
}

async function agreeOnEntry(nameHash: string): Promise<string | null> {
  const nodes = sampleSize(await SnodePool.getRandomSnodePool(), ASKED_NODES);
  const outcomes = await Promise.allSettled(nodes.map(node => askNode(node, nameHash)));
  const entries = outcomes.flatMap(outcome =>
    outcome.status === 'fulfilled' ? [outcome.value] : [],
  );
  const agreed = entries.find(
    entry => entries.filter(other => other === entry).length >= AGREEING_NODES,
  );
  if (agreed === undefined) throw new Error('the nodes do not agree');
  return agreed;
}

async function askNode(targetNode: Snode, nameHash: string): Promise<string | null> {
  const [{ code, body }] = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [new TnsResolveSubRequest(nameHash)],
    targetNode,
    associatedWith: null,
    method: 'batch',
    timeoutMs: networkTimings.nodeRequestTimeout,
  });
  const value = (body.result as { value?: unknown } | undefined)?.value;
  if (code !== 200 || (typeof value !== 'string' && value !== null)) {
    throw new Error(`a node answered ${code} without an entry for the name`);
  }
  return value;
}
