import { networkTimings } from '../../network/network_timings';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { GroupSync } from '../jobs/group_sync';
import { RunJobResult } from '../jobs/job';

type Push = Omit<Parameters<typeof GroupSync.pushChangesToGroupSwarmIfNeeded>[0], 'timeoutMs'>;

/**
 * Uploads the changes of a group. Returns false if that fails; the changes are then part of the next upload.
 */
export async function pushOrKeep(push: Push & { groupPk: GroupPubkeyType }): Promise<boolean> {
  try {
    const result = await GroupSync.pushChangesToGroupSwarmIfNeeded({
      ...push,
      timeoutMs: networkTimings.actionPatience,
    });
    if (result === RunJobResult.Success) return true;
    await saveDumpsToDb(push.groupPk);
    log.warn(`could not push a change of ${ed25519Str(push.groupPk)}: ${RunJobResult[result]}`);
  } catch (error) {
    log.warn(`could not push a change of ${ed25519Str(push.groupPk)}:`, error);
  }
  return false;
}

/**
 * Uploads our changes of a group before we write to it. People whom we have just invited get the group's new
 * key with this upload, and can't read messages with the older one.
 */
export async function pushBeforeWriting(groupPk: GroupPubkeyType): Promise<void> {
  const hasChanges = await MetaGroupWrapperActions.needsPush(groupPk).catch(() => false);
  if (hasChanges) await pushOrKeep({ groupPk });
}
