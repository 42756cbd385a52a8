/*
 * Removes a 05 group in a fixed order: messages, polling, configuration entries, then the stored
 * conversation. An id with another prefix throws before anything is touched, while an id without a
 * conversation just ends the deletion.
 */
import { PubKey } from '../../../shared/pub_key';
import { PreConditionFailed } from '../../../util/errors';
import { log } from '../../../util/logger';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { VessaUtilConvoInfoVolatile } from '../../config_sync/mirrors/convo_info_volatile';
import { getSwarmPollingInstance } from '../../receiving/polling/swarm_poller';
import { deleteConvoInitialChecks, removeGroupOrCommunityFromDBAndRedux } from './shared_steps';

/**
 * Deletes a legacy group without telling its members, since nothing can be written to such groups any more.
 */
export async function deleteLegacyGroup(groupPk: string): Promise<void> {
  if (!PubKey.is05Pubkey(groupPk)) {
    throw new PreConditionFailed('deleteLegacyGroup excepts a 05 group');
  }
  const convo = await deleteConvoInitialChecks(groupPk, 'LegacyGroup', false);
  if (!convo?.isClosedGroup()) return;
  getSwarmPollingInstance().removePubkey(groupPk, 'deleteLegacyGroup');
  // A failure to erase the entry is only logged. Otherwise the conversation would stay in the
  // database, already without messages and no longer polled.
  try {
    await UserGroupsWrapperActions.eraseLegacyGroup(groupPk);
  } catch (error) {
    log.warn(`removing ${convo.idForLogging()} from the configuration failed:`, error);
  }
  await VessaUtilConvoInfoVolatile.removeLegacyGroupFromWrapper(groupPk);
  await removeGroupOrCommunityFromDBAndRedux(groupPk);
}
