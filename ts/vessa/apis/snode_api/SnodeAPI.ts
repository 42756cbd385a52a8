/** Deletes what swarms hold. Nothing is deleted on this computer. */
import { type GroupPubkeyType, PubKey } from '../../../types/PubKey';
import { log } from '../../../util/logger';
import { timeoutWithAbort } from '../../../util/Promise';
import { AbortError, type RetryOptions, retry } from '../../../util/retry';
import { ed25519Str } from '../../../util/String';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { isNetworkOnline } from '../../onions/network_status';
import { UserUtils } from '../../utils/User';
import type { Snode } from '../snode_pool/snode';
import { SnodePool } from '../snode_pool/snodePool';
import { BatchRequests, type SubRequestResult } from './BatchRequests';
import { DeleteGroupHashesFactory } from './factories/DeleteGroupHashesFactory';
import { DeleteUserHashesFactory } from './factories/DeleteUserHashesFactory';
import { DeleteAllFromUserNodeSubRequest } from './sub_requests/delete';
import type { SnodeAPISubRequest } from './sub_requests/SnodeAPISubRequest';
import { findFailedNodes, readSwarmDeletions, type SwarmDeletions } from './swarm_entries';

/**
 * In milliseconds. `askNodeOfSwarm` uses it both as the limit of the request and for the timer
 * that aborts it.
 */
const DELETE_TIMEOUT = 10_000;

export const SnodeAPI = {
  forceNetworkDeletion,
  networkDeleteMessageOurSwarm,
  networkDeleteMessagesForGroup,
  // `describeRetries` reads this through `SnodeAPI` on each call, so replacing the method changes
  // the wait between attempts.
  getMinTimeout: () => 500,
};

/**
 * Deletes everything of our account. Gives the keys of the nodes that did not confirm it, or null when
 * nothing is known of any. `signal` ends the attempts.
 */
async function forceNetworkDeletion(signal?: AbortSignal): Promise<string[] | null> {
  const request = new DeleteAllFromUserNodeSubRequest();
  const deleteOnce = async () => {
    // Checked before each attempt. The signal also goes to the request itself, so it can end one
    // that is under way.
    if (signal?.aborted) throw new AbortError('the deletion was stopped');
    if (!isNetworkOnline()) {
      log.warn('forceNetworkDeletion: we are offline.');
      // Returned rather than thrown, so `retry` takes it as a result and being offline uses up no
      // further attempts.
      return null;
    }
    return deleteEverythingNoRetries(request, signal);
  };
  try {
    return await retry(deleteOnce, describeRetries('delete_all OUTER', 5));
  } catch (error) {
    log.warn('failed to delete_all everything on network:', (error as Error).message);
    // Null also covers a stopped deletion and one whose attempts all failed. An empty array, in
    // contrast, means that no failed node was found.
    return null;
  }
}

/** True when every node of our swarm has confirmed it. */
async function networkDeleteMessageOurSwarm(
  messagesHashes: Set<string>,
  pubkey: string,
): Promise<boolean> {
  // Thrown outside the `try` below, so a wrong key rejects the promise, whereas a failed deletion
  // gives false.
  if (!PubKey.is05Pubkey(pubkey) || !UserUtils.isUsFromCache(pubkey)) {
    throw new Error('networkDeleteMessageOurSwarm with 05 pk can only for our own swarm');
  }
  const request = DeleteUserHashesFactory.makeUserHashesToDeleteSubRequest({ messagesHashes });
  if (!request) {
    log.info('networkDeleteMessageOurSwarm: messageHashes is empty');
    return true;
  }
  const caller = 'networkDeleteMessageOurSwarm';
  const deleteOnce = async () => {
    const { targetNode, result } = await askNodeOfSwarm(request, caller);
    const swarm = readDeletionsOrThrow(result, targetNode, caller);
    // The callback joins its parts without separators. For the key K, the requested hashes a and
    // b, and the deleted hash a, the text is "Kaba". Another order would give another text.
    const failedNodes = await findFailedNodes(swarm, targetNode, deletedHashes =>
      [pubkey, ...messagesHashes, ...deletedHashes].join(''),
    );
    // A failed node makes the result false without a new attempt, because only a thrown error
    // makes `retry` go on.
    return failedNodes.length === 0;
  };
  try {
    return await retry(deleteOnce, describeRetries(`${caller}: delete`, 2));
  } catch (error) {
    log.warn(`${caller}: failed to delete message on network:`, (error as Error).message);
    return false;
  }
}

/** True when a node of the group's swarm has done it. Only admins may. */
async function networkDeleteMessagesForGroup(
  messagesHashes: Set<string>,
  groupPk: GroupPubkeyType,
): Promise<boolean> {
  if (!PubKey.is03Pubkey(groupPk)) {
    throw new Error('networkDeleteMessagesForGroup can only delete from the swarm of a 03 group');
  }
  const caller = 'networkDeleteMessagesForGroup';
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  // Covers an unknown group, a missing key and an empty key alike.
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
    // Differs from `networkDeleteMessageOurSwarm`, which returns true when there is nothing to
    // delete.
    return false;
  }
  try {
    // `askNodeOfSwarm` throws for every code but 200, so getting past this line is the
    // confirmation. The entries of the single nodes are not read here.
    await retry(() => askNodeOfSwarm(request, caller), describeRetries(`${caller}: delete`, 2));
    return true;
  } catch (error) {
    log.warn(`${caller}: failed to delete messages on network:`, (error as Error).message);
    return false;
  }
}

/**
 * Makes one attempt and returns the keys of the nodes that failed. Each problem with the answer as
 * a whole is thrown, so that `retry` in `forceNetworkDeletion` starts again, with the node
 * requested and the request built anew.
 */
async function deleteEverythingNoRetries(
  request: DeleteAllFromUserNodeSubRequest,
  abortSignal?: AbortSignal,
): Promise<string[]> {
  const ourPubKey = request.destination;
  const targetNode = await SnodePool.getNodeFromSwarmOrThrow(ourPubKey);
  const built = await request.build();
  const [result] = await BatchRequests.doSnodeBatchRequestNoRetries({
    subRequests: [built],
    targetNode,
    associatedWith: ourPubKey,
    allow401s: false,
    method: 'batch',
    timeoutMs: DELETE_TIMEOUT,
    abortSignal,
  });
  const caller = 'forceNetworkDeletion';
  // The code comes first, because the body is only expected to list the swarm after a 200.
  throwUnlessGood(result, targetNode, caller);
  const swarm = readDeletionsOrThrow(result, targetNode, caller);
  // the node asked the wrong ones for us; another may know better
  if (Object.values(swarm).some(entry => entry.failed && entry.reason && entry.code === 421)) {
    // Returning these nodes as failed would end the attempts. Throwing lets the next one ask for a
    // node again.
    throw new Error(`${caller}: a node is not in our swarm any more`);
  }
  // The timestamp has to come from `built`, the request that was really sent, since a later
  // attempt builds its own.
  return findFailedNodes(swarm, targetNode, deletedHashes =>
    [ourPubKey, built.params.timestamp, ...deletedHashes].join(''),
  );
}

/**
 * Sends one request to a node of the swarm that the request is meant for. The node is returned
 * too, because callers need it to read the answer and to name it in errors. It is requested on
 * each call, so a retry may reach another one.
 */
async function askNodeOfSwarm(request: SnodeAPISubRequest, caller: string) {
  const targetNode = await SnodePool.getNodeFromSwarmOrThrow(request.destination);
  // Lets the timer cancel the request itself, instead of merely no longer waiting for it.
  const controller = new AbortController();
  const [result] = await timeoutWithAbort(
    BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
      unsignedSubRequests: [request],
      targetNode,
      associatedWith: request.destination,
      allow401s: false,
      method: 'batch',
      timeoutMs: DELETE_TIMEOUT,
      abortSignal: controller.signal,
    }),
    DELETE_TIMEOUT,
    controller,
  );
  throwUnlessGood(result, targetNode, caller);
  return { targetNode, result };
}

function throwUnlessGood({ code }: SubRequestResult, targetNode: Snode, caller: string): void {
  if (code !== 200) {
    throw new Error(
      `${caller}: snode ${ed25519Str(targetNode.pubkey_ed25519)} answered with ${code}`,
    );
  }
}

/**
 * Returns the entries of the nodes by which callers judge the deletion. An unreadable list throws
 * with the whole body in the message, and so leads to a new attempt while retries remain.
 */
function readDeletionsOrThrow(
  { body }: SubRequestResult,
  targetNode: Snode,
  caller: string,
): SwarmDeletions {
  const swarm = readSwarmDeletions(body.swarm);
  if (!swarm) {
    const node = ed25519Str(targetNode.pubkey_ed25519);
    throw new Error(
      `${caller}: Invalid JSON response got on snode ${node}, ${JSON.stringify(body)}`,
    );
  }
  return swarm;
}

/**
 * Gives both kinds of deletion the same waiting time and log line. `what` names the operation in
 * that line, and only the number of retries differs.
 */
function describeRetries(what: string, retries: number): RetryOptions {
  return {
    retries,
    minTimeout: SnodeAPI.getMinTimeout(),
    onFailedAttempt: ({ error, attemptNumber, retriesLeft }) =>
      log.warn(
        `${what} request attempt #${attemptNumber} failed. ${retriesLeft} retries left... ${error.message}`,
      ),
  };
}
