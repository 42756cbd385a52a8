import { UserUtils } from '../../../identity/user';
import { DeleteAllFromGroupMsgNodeSubRequest } from '../../../network/storage/sub_requests/delete';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { fromHexToArray } from '../../../util/string';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { saveDumpsToDb } from '../../config_sync/save_dumps';
import { GroupSync } from '../../jobs/group_sync';
import { RunJobResult } from '../../jobs/job';

/** For all members. Throws when their swarm does not know of it: the group is then as it was. */
export async function destroyGroup(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  deleteAllMessagesOnSwarm: boolean,
): Promise<void> {
  const before = await MetaGroupWrapperActions.metaMakeDump(groupPk);
  try {
    await MetaGroupWrapperActions.infoDestroy(groupPk);
    const result = await GroupSync.pushChangesToGroupSwarmIfNeeded({
      groupPk,
      extraStoreRequests: [],
      deleteAllMessagesSubRequest: deleteAllMessagesOnSwarm
        ? new DeleteAllFromGroupMsgNodeSubRequest({ groupPk, secretKey })
        : undefined,
      allow401s: false,
    });
    if (result !== RunJobResult.Success) {
      throw new Error(`Failed to destroyGroupDetails for pk ${groupPk}`);
    }
  } catch (error) {
    await restoreGroup(groupPk, secretKey, before);
    throw error;
  }
  await saveDumpsToDb(groupPk);
}

/** The mark cannot be taken back, and would go out with the group's next change. */
async function restoreGroup(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  metaDumped: Uint8Array,
): Promise<void> {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  await MetaGroupWrapperActions.free(groupPk);
  await MetaGroupWrapperActions.init(groupPk, {
    groupEd25519Pubkey: fromHexToArray(groupPk.slice(2)),
    groupEd25519Secretkey: secretKey,
    userEd25519Secretkey: privKeyBytes,
    metaDumped,
  });
  await saveDumpsToDb(groupPk, true);
}
