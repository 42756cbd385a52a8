import type { GroupPubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { GroupSync } from '../jobs/group_sync';
import { RunJobResult } from '../jobs/job';

type Push = Parameters<typeof GroupSync.pushChangesToGroupSwarmIfNeeded>[0];

/**
 * Uploads the changes of a group. Returns false if that fails; the changes are then part of the next upload.
 */
export async function pushOrKeep(push: Push & { groupPk: GroupPubkeyType }): Promise<boolean> {
  try {
    const result = await GroupSync.pushChangesToGroupSwarmIfNeeded(push);
    if (result === RunJobResult.Success) return true;
    await saveDumpsToDb(push.groupPk);
    log.warn(`could not push a change of ${ed25519Str(push.groupPk)}: ${RunJobResult[result]}`);
  } catch (error) {
    log.warn(`could not push a change of ${ed25519Str(push.groupPk)}:`, error);
  }
  return false;
}
