/** Checks for actions that only the admins of a group may take. */
import { UserUtils } from '../../identity/user';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { PreConditionFailed } from '../../util/errors';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { getLoadedGroup } from './loaded_groups';

/** Returns true if we have the group's key and are an admin in its list of members. */
export async function checkWeAreAdmin(groupPk: GroupPubkeyType): Promise<boolean> {
  if (!UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey?.length) return false;
  const us = await MetaGroupWrapperActions.memberGet(groupPk, UserUtils.getOurPubKeyStrFromCache());
  return Boolean(us?.nominatedAdmin);
}

export async function checkWeAreAdminOrThrow(
  groupPk: GroupPubkeyType,
  context: string,
): Promise<void> {
  if (!(await checkWeAreAdmin(groupPk))) {
    throw new Error(`checkWeAreAdminOrThrow failed with ctx: ${context}`);
  }
}

/** Returns the group's entry in our configuration. Throws if the entry has no admin key. */
export async function getGroupWithKey(groupPk: GroupPubkeyType, context = '') {
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  if (!group?.secretKey?.length) {
    throw new Error(
      `${context}tried to make change to group but we do not have the admin secret key`,
    );
  }
  return { ...group, secretKey: group.secretKey };
}

/**
 * Returns the group's entry in our configuration, for changing the group's details. Throws if the group is
 * not loaded, or if we are not an admin.
 */
export async function getGroupToChange(groupPk: GroupPubkeyType, action: string) {
  checkIsLoaded(groupPk, action);
  await checkWeAreAdminOrThrow(groupPk, action);
  return getGroupWithKey(groupPk);
}

export function checkIsLoaded(groupPk: GroupPubkeyType, action: string): void {
  if (!getLoadedGroup(groupPk)) {
    throw new PreConditionFailed(`${action}: the group is not present in the slice`);
  }
}
