/**
 * Applies what our other devices have done with legacy groups: pinned, unpinned or left them. Nobody can
 * write to these groups any more.
 */
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { ConvoHub } from '../../conversations/registry';
import { deleteLegacyGroup } from '../../conversations/remove/legacy_group';
import { VessaUtilUserGroups } from '../mirrors/user_groups';
import { applyPriority } from './priority';

/**
 * Leaves unlisted groups first and then compares the priorities of the listed ones. A listed group
 * without a conversation is only logged, because nothing here creates one.
 */
export async function handleLegacyGroupUpdate(): Promise<void> {
  const groups = await UserGroupsWrapperActions.getAllLegacyGroups();
  await leaveAllBut(new Set(groups.map(({ pubkeyHex }) => pubkeyHex)));
  for (const { pubkeyHex, priority } of groups) {
    if (!ConvoHub.use().get(pubkeyHex)) {
      log.warn('could not find legacy group which should already be there:', pubkeyHex);
      continue;
    }
    // The priority from the list only decides whether there is work to do. The value that gets
    // applied is read again after pending saves.
    await applyPriority(pubkeyHex, priority, () => findLegacyGroup(pubkeyHex));
  }
}

async function leaveAllBut(listed: Set<string>): Promise<void> {
  const unlisted = ConvoHub.use()
    .getConversations()
    .filter(VessaUtilUserGroups.isLegacyGroupToRemoveFromDBIfNotInWrapper)
    .filter(({ id }) => !listed.has(id));
  log.info(
    `we have to leave ${unlisted.length} legacy groups in DB compared to what is in the wrapper`,
  );
  // Without the merge check, a list that is merely still empty would get all these groups deleted.
  if (unlisted.length === 0 || !(await UserGroupsWrapperActions.hasMerged())) return;
  for (const { id } of unlisted) {
    log.info('leaving legacy group from configuration sync message with convoId ', id);
    // Ids of another kind stay untouched, although the line above has logged them.
    if (PubKey.is05Pubkey(id)) await deleteLegacyGroup(id);
  }
}

/**
 * Null, for a group that has left the list meanwhile, makes applyPriority change nothing.
 */
async function findLegacyGroup(id: string) {
  const groups = await UserGroupsWrapperActions.getAllLegacyGroups();
  return groups.find(({ pubkeyHex }) => pubkeyHex === id) ?? null;
}
