/**
 * Caches the info and members of our groups, for functions that need them at once and can't ask the worker
 * that stores them.
 */
import isEqual from 'lodash/isEqual.js';
import type { GroupInfo, GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { tell } from '../../shared/events';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { cleanForeignName, cleanForeignText } from '../../util/foreign_text';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { ZUVODIZU_CONSTANTS } from '../../util/zuvodizu_constants';
import { NOT_INIT } from '../../webworker/wrapper_types';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';

interface LoadedGroup {
  info: GroupInfo;
  members: GroupMember[];
}

const groups = new Map<string, LoadedGroup>();

/** The ids of everybody who has been an admin of a group since the page started, by group. */
const knownAdmins = new Map<string, Set<string>>();

export function getLoadedGroup(convoId: string): LoadedGroup | undefined {
  return groups.get(convoId);
}

export function setLoadedGroup(groupPk: GroupPubkeyType, group: LoadedGroup): void {
  setLoadedGroups(new Map([[groupPk, group]]));
}

/** Loads the groups when the page starts. Skips groups that can't be read. */
export async function loadMetaDumpsFromDB(ids: GroupPubkeyType[]): Promise<void> {
  const read = new Map<GroupPubkeyType, LoadedGroup>();
  for (const groupPk of ids) {
    try {
      read.set(groupPk, await readGroup(groupPk));
    } catch (error) {
      log.error(`group ${ed25519Str(groupPk)} could not be read:`, error);
    }
  }
  setLoadedGroups(read);
}

/** Updates the cached info and members of a group. Call it after its configuration may have changed. */
export async function refreshGroupDetailsFromWrapper({
  groupPk,
}: {
  groupPk: GroupPubkeyType;
}): Promise<void> {
  try {
    setLoadedGroup(groupPk, await readGroup(groupPk));
  } catch (error) {
    log.warn(`refreshGroupDetailsFromWrapper of ${ed25519Str(groupPk)} failed with`, error);
    // Remove the group only if its configuration object is gone, not after other errors such as a time-out.
    const isGone = (error as { code?: unknown }).code === NOT_INIT;
    if (isGone) removeGroupDetailsFromSlice({ groupPk });
  }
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

/** Also returns true for admins who have left the group: their last messages may arrive after that. */
export const wasGroupAdmin = (convoId: string, id: string): boolean =>
  knownAdmins.get(convoId)?.has(id) ?? false;

export function noteGroupAdmins(convoId: string, ids: string[]): void {
  knownAdmins.set(convoId, new Set([...(knownAdmins.get(convoId) ?? []), ...ids]));
}

export function getLibGroupKickedOutsideRedux(convoId: string): boolean | undefined {
  return PubKey.is03Pubkey(convoId)
    ? UserGroupsWrapperActions.getCachedGroup(convoId)?.kicked
    : undefined;
}

/** Returns false if we have left the group or were removed from it, or if it was deleted for everyone. */
export function areWeInGroup(groupPk: GroupPubkeyType): boolean {
  const group = UserGroupsWrapperActions.getCachedGroup(groupPk);
  return Boolean(group && !group.kicked && !group.destroyed);
}

/** Returns true if the member has been invited and has not answered yet. */
export function selectMemberInviteSentOutsideRedux(member: string, convoId: string): boolean {
  const members = groups.get(convoId)?.members ?? [];
  return members.find(({ pubkeyHex }) => pubkeyHex === member)?.memberStatus === 'INVITE_SENT';
}

async function readGroup(groupPk: GroupPubkeyType): Promise<LoadedGroup> {
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  const { GROUP_INFO_DESCRIPTION_MAX_LENGTH } = ZUVODIZU_CONSTANTS;
  return {
    info: {
      ...info,
      name: cleanForeignName(info.name) || null,
      description: cleanForeignText(info.description, GROUP_INFO_DESCRIPTION_MAX_LENGTH),
    },
    members: await MetaGroupWrapperActions.memberGetAll(groupPk),
  };
}

/**
 * Updates the cached groups. Sends an event only for those that have changed, since all groups are read again
 * after each poll.
 */
function setLoadedGroups(read: Map<GroupPubkeyType, LoadedGroup>): void {
  const changed = [...read.keys()].filter(id => !isEqual(groups.get(id), read.get(id)));
  if (changed.length === 0) return;
  for (const id of changed) {
    groups.set(id, read.get(id) as LoadedGroup);
    noteGroupAdmins(id, selectLibGroupAdminsOutsideRedux(id));
  }
  tell('groupsChanged', changed);
}
