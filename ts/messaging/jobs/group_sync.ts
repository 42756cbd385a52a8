import type { DeleteAllFromGroupMsgNodeSubRequest } from '../../network/storage/sub_requests/delete';
import type { StoreGroupMessageSubRequest } from '../../network/storage/sub_requests/store';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { stillToCome } from '../still_to_come';
import type { RunJobResult } from './job';

interface GroupPush {
  groupPk: GroupPubkeyType;
  /** stored in the same sequence */
  extraStoreRequests: StoreGroupMessageSubRequest[];
  deleteAllMessagesSubRequest?: DeleteAllFromGroupMsgNodeSubRequest;
  allow401s: boolean;
}

export const GroupSync = {
  async queueNewJobIfNeeded(_groupPk: GroupPubkeyType): Promise<void> {
    stillToCome("the push of a group's configuration");
  },
  /** What has changed in the group, and whatever the caller adds. */
  async pushChangesToGroupSwarmIfNeeded(_push: GroupPush): Promise<RunJobResult> {
    stillToCome("the push of a group's configuration");
  },
};
