import { networkTimings } from '../../../network/network_timings';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { initGroupObject } from '../../config_sync/group_objects';
import { saveDumpsToDb } from '../../config_sync/save_dumps';
import { GroupSync } from '../../jobs/group_sync';
import { RunJobResult } from '../../jobs/job';

/**
 * Destroys a group for all members. If the swarm does not store this change, throws and leaves the group
 * unchanged.
 */
export async function destroyGroup(groupPk: GroupPubkeyType, secretKey: Uint8Array): Promise<void> {
  const before = await MetaGroupWrapperActions.metaMakeDump(groupPk);
  try {
    await MetaGroupWrapperActions.infoDestroy(groupPk);
    const result = await GroupSync.pushChangesToGroupSwarmIfNeeded({
      groupPk,
      timeoutMs: networkTimings.groupPatience,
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

/**
 * Undoes a destruction that the swarm has not stored. Otherwise the group's next change would upload it, too.
 * `metaDumped` is the group's configuration from before.
 */
async function restoreGroup(
  groupPk: GroupPubkeyType,
  secretKey: Uint8Array,
  metaDumped: Uint8Array,
): Promise<void> {
  await MetaGroupWrapperActions.free(groupPk);
  await initGroupObject({ pubkeyHex: groupPk, secretKey }, metaDumped);
  await saveDumpsToDb(groupPk, true);
}
