/** Sorts what the nodes of a swarm have answered. */
import sortBy from 'lodash/sortBy.js';
import uniqBy from 'lodash/uniqBy.js';
import { SnodeNamespace, SnodeNamespaces } from '../../../network/storage/namespaces';
import type { RetrieveResult } from '../../../network/storage/snode_api_retrieve';
import { log } from '../../../util/logger';
import { safeParseWithSchema, z } from '../../../util/schema_validation';

const itemSchema = z.object({
  hash: z.string().min(1),
  /** the stored envelope */
  data: z.base64(),
  /** when the swarm drops it */
  expiration: z.number(),
  timestamp: z.number().positive(),
});

export interface RetrievedMessage extends Omit<z.infer<typeof itemSchema>, 'timestamp'> {
  /** when the swarm got it */
  storedAt: number;
  namespace: SnodeNamespaces;
}

/** Any node can make up an item: a broken one is dropped and harms no other. */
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
 * In the given order of namespaces, and in each in the order in which the swarm got the items: a node may
 * lack a message, but have its deletion or a reaction to it. Where nodes differ about the data of an item,
 * one of them lies: both versions stay, and the one that can be read wins.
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
    otherMessages: keep(isForMessages),
    revokedMessages: keep(
      namespace => namespace === SnodeNamespaces.ClosedGroupRevokedRetrievableMessages,
    ),
  };
}

/** What people write, and not the state that their devices share. */
export function isForMessages(namespace: SnodeNamespaces): boolean {
  return namespace === SnodeNamespaces.Default || namespace === SnodeNamespaces.ClosedGroupMessages;
}
