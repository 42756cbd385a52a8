import { DeleteHashesFromGroupNodeSubRequest } from '../sub_requests/delete';
import { type GroupAdminDetails, requireAdminKey } from './require_admin_key';

export const DeleteGroupHashesFactory = { makeGroupHashesToDeleteSubRequest };

/** Builds the request that deletes messages of a group. Returns undefined if there are none to delete. */
function makeGroupHashesToDeleteSubRequest({
  messagesHashes,
  group,
}: {
  messagesHashes: Set<string>;
  group: GroupAdminDetails;
}) {
  if (messagesHashes.size === 0) return undefined;
  const admin = requireAdminKey(group, 'makeGroupHashesToDeleteSubRequest', 'messagesHashesArr');
  return new DeleteHashesFromGroupNodeSubRequest({ messagesHashes: [...messagesHashes], ...admin });
}
