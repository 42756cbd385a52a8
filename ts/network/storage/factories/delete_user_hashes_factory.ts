import { DeleteHashesFromUserNodeSubRequest } from '../sub_requests/delete';

export const DeleteUserHashesFactory = { makeUserHashesToDeleteSubRequest };

/** Returns undefined if there is nothing to delete. */
function makeUserHashesToDeleteSubRequest({ messagesHashes }: { messagesHashes: Set<string> }) {
  return messagesHashes.size > 0
    ? new DeleteHashesFromUserNodeSubRequest({ messagesHashes: [...messagesHashes] })
    : undefined;
}
