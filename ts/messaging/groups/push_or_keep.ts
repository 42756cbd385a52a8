import type { GroupPubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { GroupSync } from '../jobs/group_sync';
import { RunJobResult } from '../jobs/job';

type Push = Omit<Parameters<typeof GroupSync.pushChangesToGroupSwarmIfNeeded>[0], 'allow401s'>;

/** Whether the group's swarm has it all. What it lacks of the configuration goes out with the next push. */
export async function pushOrKeep(push: Push & { groupPk: GroupPubkeyType }): Promise<boolean> {
  try {
    const result = await GroupSync.pushChangesToGroupSwarmIfNeeded({ ...push, allow401s: false });
    if (result === RunJobResult.Success) return true;
    await saveDumpsToDb(push.groupPk);
    log.warn(`a change of ${ed25519Str(push.groupPk)} was not pushed: ${RunJobResult[result]}`);
  } catch (error) {
    log.warn(`a change of ${ed25519Str(push.groupPk)} was not pushed:`, error);
  }
  return false;
}
