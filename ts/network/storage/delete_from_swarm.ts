/** Deletes messages from swarms, not from this computer. */

import { UserUtils } from '../../identity/user';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { excerpt, log } from '../../util/logger';
import { timeoutWithAbort } from '../../util/promise';
import { ed25519Str } from '../../util/string';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import type { Snode } from '../nodes/snode';
import { isNetworkOnline } from '../onions/network_status';
import { askSwarm } from './ask_swarm';
import { BatchRequests, type SubRequestResult } from './batch_requests';
import { DeleteGroupHashesFactory } from './factories/delete_group_hashes_factory';
import { DeleteUserHashesFactory } from './factories/delete_user_hashes_factory';
import { DeleteAllFromUserNodeSubRequest } from './sub_requests/delete';
import type { SnodeAPISubRequest } from './sub_requests/snode_api_sub_request';
import { findFailedNodes, readSwarmDeletions, type SwarmDeletions } from './swarm_entries';

const DELETE_TIMEOUT = 10_000;

export const SwarmDeletion = {
  forceNetworkDeletion,
  networkDeleteMessageOurSwarm,
  networkDeleteMessagesForGroup,
};

/**
 * Deletes everything that the swarm stores for our account, and tries again if some nodes fail. Returns the keys
 * of the nodes that did not confirm in the last attempt, or null if no attempt was answered. `signal` stops the
 * attempts.
 */
async function forceNetworkDeletion(signal?: AbortSignal): Promise<string[] | null> {
  if (!isNetworkOnline()) {
    log.warn('forceNetworkDeletion: we are offline.');
    return null;
  }
  const request = new DeleteAllFromUserNodeSubRequest();
  // Lives outside deleteOnce so that it survives a failed attempt. If the first attempt finds two
  // failed nodes and the second throws before it has a list, the two keys of the first are still
  // returned.
  let failedNodes: string[] | null = null;
  const deleteOnce = async (node: Snode) => {
    failedNodes = await deleteEverythingNoRetries(node, request, signal);
    // The list is stored before this throw, which marks the attempt as failed so that askSwarm can
    // try again. Returning here would end a partial deletion as a success.
    if (failedNodes.length > 0) throw new Error(`${failedNodes.length} nodes did not confirm`);
  };
  try {
    await askSwarm(request.destination, 'delete_all', deleteOnce, signal);
  } catch (error) {
    log.warn('failed to delete_all everything on network:', (error as Error).message);
  }
  return failedNodes;
}

/**
 * Deletes messages from our own swarm. Resolves to true if each of its nodes has confirmed this. `signal`
 * stops the attempts.
 */
async function networkDeleteMessageOurSwarm(
  messagesHashes: Set<string>,
  pubkey: string,
  signal?: AbortSignal,
): Promise<boolean> {
  // A wrong key is a mistake in the calling code, so this rejects instead of resolving to false
  // like a failed deletion.
  if (!PubKey.is05Pubkey(pubkey) || !UserUtils.isUsFromCache(pubkey)) {
    throw new Error('networkDeleteMessageOurSwarm with 05 pk can only for our own swarm');
  }
  const request = DeleteUserHashesFactory.makeUserHashesToDeleteSubRequest({ messagesHashes });
  if (!request) {
    log.info('networkDeleteMessageOurSwarm: messageHashes is empty');
    // With no hashes there is nothing left to do, which counts as success.
    // networkDeleteMessagesForGroup answers false in the same case.
    return true;
  }
  const caller = 'networkDeleteMessageOurSwarm';
  const deleteOnce = async (targetNode: Snode) => {
    const { node, body } = await askNodeNoRetries(targetNode, request, signal);
    const swarm = readDeletionsOrThrow(body, `delete on snode ${node}`);
    // The text lists the hashes in the order of the Set, as the request does, so the Set must not
    // change during the call. With key K, requested hashes a and b, and b reported as deleted, the
    // text is Kabb.
    const failedNodes = await findFailedNodes(pubkey, swarm, `delete from ${node}`, deletedHashes =>
      [pubkey, ...messagesHashes, ...deletedHashes].join(''),
    );
    // A partial deletion gives false and does not throw, so it is no failed attempt as it would be
    // in forceNetworkDeletion.
    return failedNodes.length === 0;
  };
  try {
    return await askSwarm(pubkey, `${caller}: delete`, deleteOnce, signal);
  } catch (error) {
    log.warn(`${caller}: failed to delete message on network:`, (error as Error).message);
    return false;
  }
}

/**
 * Deletes messages from a group's swarm, which only its admins can do. Resolves to true if a node has
 * accepted the request. `signal` stops the attempts.
 */
async function networkDeleteMessagesForGroup(
  messagesHashes: Set<string>,
  groupPk: GroupPubkeyType,
  signal?: AbortSignal,
): Promise<boolean> {
  if (!PubKey.is03Pubkey(groupPk)) {
    throw new Error('networkDeleteMessagesForGroup can only delete from the swarm of a 03 group');
  }
  const caller = 'networkDeleteMessagesForGroup';
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  // Covers a group that is not found as well as a missing or empty key. Without this check,
  // requireAdminKey in the factory would throw outside the try block, and the caller would get a
  // rejection instead of false.
  if (!group?.secretKey?.length) {
    log.warn(
      `${caller}: not deleting from swarm of 03-group ${messagesHashes.size} hashes as we do not the adminKey`,
    );
    return false;
  }
  const request = DeleteGroupHashesFactory.makeGroupHashesToDeleteSubRequest({
    messagesHashes,
    group,
  });
  if (!request) {
    log.warn(`${caller}: there is nothing to delete`);
    return false;
  }
  try {
    // Code 200 from one node is enough here. The body is not read, so the result says nothing
    // about the other nodes of the swarm.
    const deleteOnce = (node: Snode) => askNodeNoRetries(node, request, signal);
    await askSwarm(groupPk, `${caller}: delete`, deleteOnce, signal);
    return true;
  } catch (error) {
    log.warn(`${caller}: failed to delete messages on network:`, (error as Error).message);
    return false;
  }
}

async function deleteEverythingNoRetries(
  targetNode: Snode,
  request: DeleteAllFromUserNodeSubRequest,
  abortSignal?: AbortSignal,
): Promise<string[]> {
  const ourPubKey = request.destination;
  // Built anew for each attempt and kept, because its timestamp goes into the text for
  // findFailedNodes below and must be the one that was sent.
  const built = await request.build();
  const [result] = await BatchRequests.doSnodeBatchRequestNoRetries({
    subRequests: [built],
    targetNode,
    associatedWith: ourPubKey,
    method: 'batch',
    timeoutMs: DELETE_TIMEOUT,
    abortSignal,
  });
  const node = ed25519Str(targetNode.pubkey_ed25519);
  if (result.code !== 200) throw new Error(`Empty response got for delete_all on snode ${node}`);
  const swarm = readDeletionsOrThrow(result.body, `delete_all on snode ${node}`);
  // The node has forwarded the request to a node that is no longer in our swarm, so its list of the swarm is
  // outdated. Throw, so that another node is asked.
  if (Object.values(swarm).some(entry => entry.failed && entry.reason && entry.code === 421)) {
    throw new Error(`delete_all on snode ${node} reached one that is not in our swarm any more`);
  }
  return findFailedNodes(ourPubKey, swarm, `delete_all from ${node}`, deletedHashes =>
    [ourPubKey, built.params.timestamp, ...deletedHashes].join(''),
  );
}

/**
 * Makes one attempt at one node, for the deletion of single hashes from our swarm or a group's.
 * Returns the body unchecked, so the caller decides what counts as confirmed.
 */
async function askNodeNoRetries(
  targetNode: Snode,
  request: SnodeAPISubRequest,
  signal?: AbortSignal,
) {
  const { method, destination } = request;
  // Each call needs its own controller, since an aborted one stays aborted. The request listens to
  // it and, if given, to the caller's signal, so either can cancel the request.
  const controller = new AbortController();
  const [{ code, body }] = await timeoutWithAbort(
    BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
      unsignedSubRequests: [request],
      targetNode,
      associatedWith: destination,
      method: 'batch',
      timeoutMs: DELETE_TIMEOUT,
      abortSignal: signal ? AbortSignal.any([signal, controller.signal]) : controller.signal,
    }),
    DELETE_TIMEOUT,
    controller,
  );
  const node = ed25519Str(targetNode.pubkey_ed25519);
  if (code !== 200) {
    throw new Error(
      `Empty response got for ${method} on snode ${node} about pk: ${ed25519Str(destination)}`,
    );
  }
  return { node, body };
}

/**
 * Turns an unreadable answer into an error, so that the attempt fails and is not mistaken for a
 * swarm without failed nodes.
 */
function readDeletionsOrThrow(body: SubRequestResult['body'], what: string): SwarmDeletions {
  const swarm = readSwarmDeletions(body.swarm);
  if (!swarm) throw new Error(`Invalid JSON response got for ${what}, ${excerpt(body)}`);
  return swarm;
}
