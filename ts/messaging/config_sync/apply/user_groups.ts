/*
 * Applies the merged communities and groups by running one handler per type, one after another. If
 * a handler rejects, the remaining types are not handled.
 */
import { VessaUtilUserGroups } from '../mirrors/user_groups';
import { handleCommunitiesUpdate } from './communities';
import { handleGroupUpdate } from './groups';
import { handleLegacyGroupUpdate } from './legacy_groups';

const HANDLERS = {
  Community: handleCommunitiesUpdate,
  LegacyGroup: handleLegacyGroupUpdate,
  Group: handleGroupUpdate,
};

export async function handleUserGroupsUpdate(): Promise<void> {
  for (const type of VessaUtilUserGroups.getUserGroupTypes()) await HANDLERS[type]();
}
