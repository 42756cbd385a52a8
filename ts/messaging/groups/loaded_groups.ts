/** Info and members of our groups as their configuration last had them, for code that cannot wait. */
import type { GroupInfo, GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { tell } from '../../shared/news';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';

interface LoadedGroup {
  info: GroupInfo;
  members: GroupMember[];
}

const groups = new Map<string, LoadedGroup>();

export function getLoadedGroup(convoId: string): LoadedGroup | undefined {
  return groups.get(convoId);
}

export function setLoadedGroup(groupPk: GroupPubkeyType, group: LoadedGroup): void {
  groups.set(groupPk, group);
  tell('groupsChanged', [groupPk]);
}

export function removeGroupDetailsFromSlice({ groupPk }: { groupPk: GroupPubkeyType }): void {
  if (groups.delete(groupPk)) tell('groupsChanged', [groupPk]);
}

export function selectLibGroupNameOutsideRedux(convoId: string): string | undefined {
  return groups.get(convoId)?.info.name || undefined;
}

export function selectLibGroupMembersOutsideRedux(convoId: string): string[] {
  return groups.get(convoId)?.members.map(member => member.pubkeyHex) ?? [];
}

export function selectLibGroupAdminsOutsideRedux(convoId: string): string[] {
  const members = groups.get(convoId)?.members ?? [];
  return members.filter(member => member.nominatedAdmin).map(member => member.pubkeyHex);
}

export function getLibGroupKickedOutsideRedux(convoId: string): boolean | undefined {
  return PubKey.is03Pubkey(convoId)
    ? UserGroupsWrapperActions.getCachedGroup(convoId)?.kicked
    : undefined;
}

/** Whether we wait for this member's answer. */
export function selectMemberInviteSentOutsideRedux(member: string, convoId: string): boolean {
  const members = groups.get(convoId)?.members ?? [];
  return members.find(({ pubkeyHex }) => pubkeyHex === member)?.memberStatus === 'INVITE_SENT';
}
