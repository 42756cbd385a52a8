/** Validates, merges and sorts the items that the nodes of a swarm return. */
import sortBy from 'lodash/sortBy.js';
import uniqBy from 'lodash/uniqBy.js';
import { SnodeNamespace, SnodeNamespaces } from '../../../network/storage/namespaces';
import type { RetrieveResult } from '../../../network/storage/snode_api_retrieve';
import { log } from '../../../util/logger';
import { safeParseWithSchema, z } from '../../../util/schema_validation';

const itemSchema = z.object({
  hash: z.string().min(1),
  /** The encrypted envelope in base64. */
  data: z.base64(),
  /** When the swarm deletes the item, in milliseconds. */
  expiration: z.number(),
  timestamp: z.number().positive(),
});

export interface RetrievedMessage extends Omit<z.infer<typeof itemSchema>, 'timestamp'> {
  /** When the swarm received the item. */
  storedAt: number;
  namespace: SnodeNamespaces;
}

/** Returns the valid items. Drops malformed ones, which any node could send. */
export function retrieveItemWithNamespace(results: RetrieveResult[]): RetrievedMessage[] {
  return results.flatMap(({ namespace, messages }) =>
    [messages?.messages ?? []].flat().flatMap(item => {
      const { data: checked, error } = safeParseWithSchema(itemSchema, item);
      if (!checked) {
        log.warn(`SwarmPolling: a malformed item of namespace ${namespace}:`, error.message);
        return [];
      }
      const { timestamp: storedAt, ...rest } = checked;
      return [{ ...rest, storedAt, namespace }];
    }),
  );
}

/**
 * Merges the answers of several nodes, without duplicates. Sorts the items by namespace and time, so that a
 * message comes before its deletion. If nodes return different data under the same hash, keeps both, because
 * only the genuine one can be decrypted.
 */
export function mergeMultipleRetrieveResults(
  namespaces: SnodeNamespaces[],
  answers: RetrievedMessage[][],
): RetrievedMessage[] {
  const distinct = uniqBy(answers.flat(), ({ namespace, hash, data }) =>
    [namespace, hash, data].join(),
  );
  return sortBy(distinct, [({ namespace }) => namespaces.indexOf(namespace), 'storedAt']);
}

export function filterMessagesPerTypeOfConvo(items: RetrievedMessage[]) {
  const keep = (isWanted: (namespace: SnodeNamespaces) => boolean) =>
    items.filter(({ namespace }) => isWanted(namespace));
  return {
    confMessages: keep(
      namespace =>
        SnodeNamespace.isUserConfigNamespace(namespace) ||
        SnodeNamespace.isGroupConfigNamespace(namespace),
    ),
    otherMessages: keep(SnodeNamespace.holdsMessages),
    revokedMessages: keep(
      namespace => namespace === SnodeNamespaces.ClosedGroupRevokedRetrievableMessages,
    ),
  };
}
