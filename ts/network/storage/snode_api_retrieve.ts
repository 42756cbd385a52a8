/** Retrieves the new messages from one node of a swarm. */
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { TTL_DEFAULT } from '../../util/constants';
import { SnodeResponseError } from '../../util/errors';
import { excerpt, log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { networkTimings } from '../network_timings';
import type { Snode } from '../nodes/snode';
import { limitToConnection, measureConnection } from './answer_length';
import { BatchRequests, type SubRequestResult } from './batch_requests';
import { ConfigTtlExtensionThrottle } from './config_ttl_extension_throttle';
import { SnodeNamespace, SnodeNamespaces } from './namespaces';
import { NetworkTime } from './network_time';
import {
  UpdateExpiryOnNodeGroupSubRequest,
  UpdateExpiryOnNodeUserSubRequest,
} from './sub_requests/expire';
import { RetrieveGroupSubRequest, RetrieveUserSubRequest } from './sub_requests/retrieve';
import type { SnodeAPISubRequest } from './sub_requests/snode_api_sub_request';

/**
 * The place in the list matters, because results are matched to namespaces by their index.
 */
export interface NamespaceAndLastHash {
  namespace: SnodeNamespaces;
  /** The hash of the last item that we got from this node. */
  lastHash: string | null;
}

/** An item as a node returns it. `data` is in base64, times are in milliseconds. */
interface RetrievedItem {
  hash: string;
  data: string;
  expiration: number;
  timestamp: number;
}

/**
 * Only the first result is certain to have code 200, so users of the others must check `code`
 * before they read `messages`.
 */
export interface RetrieveResult {
  code: number;
  namespace: SnodeNamespaces;
  /** The node's unchecked answer for this namespace. */
  messages: { messages?: RetrievedItem[]; more?: boolean; t?: number };
}

export const SnodeAPIRetrieve = { retrieveNextMessagesNoRetries, buildRetrieveRequest };

/** Retrieves new messages. Also extends the expiry of the configuration messages in `configHashesToBump`. */
async function retrieveNextMessagesNoRetries(
  targetNode: Snode,
  associatedWith: string,
  namespacesAndLastHashes: NamespaceAndLastHash[],
  ourPubkey: string,
  configHashesToBump: string[] | null,
  allow401s: boolean,
  pathNumber?: number,
): Promise<RetrieveResult[]> {
  // Without hashes, or if the throttle says that it is too early, no extension is requested and
  // the batch contains only the retrievals.
  const isBumpDue = configHashesToBump?.length && ConfigTtlExtensionThrottle.isDue(associatedWith);
  const unsignedSubRequests = await buildRetrieveRequest(
    namespacesAndLastHashes,
    associatedWith,
    ourPubkey,
    isBumpDue ? configHashesToBump : null,
  );
  // Only the batch itself runs inside the measurement; building the requests, with its lookups of
  // groups, is already done.
  const results = await measureConnection(() =>
    BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
      unsignedSubRequests,
      targetNode,
      associatedWith,
      allow401s,
      method: 'batch',
      timeoutMs: networkTimings.retrieveTimeout,
      pathNumber,
    }),
  );
  // Must come before the results are read by index below, because it ensures that there is one for
  // each namespace.
  checkResults(results, namespacesAndLastHashes.length, targetNode);
  // The extension was added after the retrievals, so with three namespaces its result has index 3.
  // `at` gives undefined if none was sent because the key is neither ours nor a group's.
  const bump = isBumpDue ? results.at(namespacesAndLastHashes.length) : undefined;
  // Only a success is recorded with the throttle. A failure is logged but not thrown, so the
  // retrieved messages are still returned.
  if (bump?.code === 200) {
    ConfigTtlExtensionThrottle.recordSuccessfulExtension(associatedWith);
  } else if (bump) {
    log.warn(`the update expiry of our tracked config hashes didn't work: ${excerpt(bump)}`);
  }
  // Pairs each namespace with the result at the same index, which leaves out the extra result of
  // the extension.
  return namespacesAndLastHashes.map(({ namespace }, index) => ({
    code: results[index].code,
    messages: results[index].body,
    namespace,
  }));
}

/**
 * Returns one request for each namespace, in the given order. If `configHashesToBump` names configuration
 * messages, adds a request that extends their expiry.
 */
async function buildRetrieveRequest(
  namespacesAndLastHashes: NamespaceAndLastHash[],
  pubkey: string,
  ourPubkey: string,
  configHashesToBump: string[] | null,
): Promise<SnodeAPISubRequest[]> {
  // Maps each namespace to its maximum size. The sizes are worked out from the whole list, so they
  // can't be computed for one namespace at a time.
  const shares = new Map(
    SnodeNamespace.maxSizeMap(namespacesAndLastHashes.map(({ namespace }) => namespace)).map(
      ({ namespace, maxSize }) => [namespace, maxSize],
    ),
  );
  // `Promise.all` keeps the order of the input even if the lookups of groups finish in another
  // order. The matching of results by index relies on this.
  const retrieves = await Promise.all(
    namespacesAndLastHashes.map(({ namespace, lastHash }) => {
      const share = shares.get(namespace) ?? -1;
      // Always request the whole configuration: it is short, and we need all of it at once.
      const max_size = SnodeNamespace.holdsMessages(namespace) ? limitToConnection(share) : share;
      const position = { last_hash: lastHash || '', max_size };
      // Any key that isn't a group's is treated as our own account. It isn't compared with
      // `ourPubkey` here, so callers must not pass another user's key.
      return PubKey.is03Pubkey(pubkey)
        ? retrieveRequestForGroup({ namespace, groupPk: pubkey, ...position })
        : retrieveRequestForUs({ namespace, ...position });
    }),
  );
  const bump = configHashesToBump?.length
    ? await buildBump(configHashesToBump, pubkey, ourPubkey)
    : undefined;
  // The extension must stay last: in front, it would shift every result by one namespace.
  return bump ? [...retrieves, bump] : retrieves;
}

interface Position {
  last_hash: string;
  max_size: number;
}

function retrieveRequestForUs({
  namespace,
  ...position
}: Position & { namespace: SnodeNamespaces }) {
  // Refuses the namespaces of groups, so a wrong mix of key and namespace fails here, before a
  // batch is sent.
  if (namespace !== SnodeNamespaces.Default && !SnodeNamespace.isUserConfigNamespace(namespace)) {
    throw new Error(`retrieveRequestForUs not a valid namespace to retrieve as us:${namespace}`);
  }
  return new RetrieveUserSubRequest({ namespace, ...position });
}

async function retrieveRequestForGroup({
  namespace,
  groupPk,
  ...position
}: Position & { namespace: SnodeNamespaces; groupPk: GroupPubkeyType }) {
  if (!SnodeNamespace.isGroupNamespace(namespace)) {
    throw new Error(`tried to poll from a non 03 group namespace ${namespace}`);
  }
  // Runs once for each namespace, so retrieving three of them looks up the group three times.
  const groupDetailsNeededForSignature = await UserGroupsWrapperActions.getGroup(groupPk);
  return new RetrieveGroupSubRequest({ namespace, groupDetailsNeededForSignature, ...position });
}

/**
 * Builds the request that extends configuration messages. The new expiry is a point in network
 * time, not a duration, and the empty direction asks neither to extend nor to shorten.
 */
async function buildBump(messagesHashes: string[], pubkey: string, ourPubkey: string) {
  const change = {
    messagesHashes,
    expiryMs: NetworkTime.now() + TTL_DEFAULT.CONFIG_MESSAGE,
    shortenOrExtend: '' as const,
  };
  if (pubkey === ourPubkey) return new UpdateExpiryOnNodeUserSubRequest(change);
  // For a key that is neither ours nor a group's, the caller gets undefined and sends the
  // retrievals alone.
  if (!PubKey.is03Pubkey(pubkey)) return undefined;
  const group = await UserGroupsWrapperActions.getGroup(pubkey);
  if (!group) {
    log.warn(
      `trying to retrieve for group ${ed25519Str(pubkey)} but we are missing the details in the user group wrapper`,
    );
    // Fails the whole retrieval, not just the extension, because `buildRetrieveRequest` waits for
    // this result.
    throw new Error('retrieve request is missing group details');
  }
  return new UpdateExpiryOnNodeGroupSubRequest({
    ...change,
    groupDetailsNeededForSignature: group,
  });
}

/** Throws if the first result is a failure. If only a later one has failed, the others are still used. */
function checkResults(results: SubRequestResult[], namespaceCount: number, { ip, port }: Snode) {
  const node = `${ip}:${port}`;
  // Logs the reason and returns the error instead of throwing it, so that `throw` stands visibly
  // at each place of use.
  const fail = (reason: string) => {
    log.warn('exception while parsing json of nextMessage:', reason);
    return new SnodeResponseError(
      `_retrieveNextMessages - exception while parsing json of nextMessage ${node}: ${reason}`,
    );
  };
  // One more result is allowed for the extension, whether or not one was sent. For three
  // namespaces, 3 or 4 results pass, while 2 or 5 throw.
  if (results.length !== namespaceCount && results.length !== namespaceCount + 1) {
    throw fail(
      `We asked for updates about ${namespaceCount} messages but got results of length ${results.length}`,
    );
  }
  // Needs at least one namespace, since the first result stands for the state of the whole answer.
  if (results[0].code !== 200) {
    throw fail(
      `_retrieveNextMessages - retrieve result is not 200 with ${node} but ${results[0].code}`,
    );
  }
}
