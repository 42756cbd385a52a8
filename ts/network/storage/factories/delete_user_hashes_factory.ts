import { DeleteHashesFromUserNodeSubRequest } from '../sub_requests/delete';

export const DeleteUserHashesFactory = { makeUserHashesToDeleteSubRequest };

/**
 * Builds the request that deletes these messages from our own swarm. Returns undefined if there are none to
 * delete.
 */
function makeUserHashesToDeleteSubRequest({ messagesHashes }: { messagesHashes: Set<string> }) {
  return messagesHashes.size > 0
    ? new DeleteHashesFromUserNodeSubRequest({ messagesHashes: [...messagesHashes] })
    : undefined;
}
