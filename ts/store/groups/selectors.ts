/*
 * Reads group details, members and the flags of running changes from the store. The lists of ids
 * are derived from `selectMembersOfGroup` and cached, and the hooks wrap these selectors for
 * components. An id that does not belong to a group of the 03 kind gives an empty list or
 * undefined, so callers can pass any conversation id.
 */
import { PubKey } from '../../shared/pub_key';
import { createSelector } from '../create_selector';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import type { GroupMemberGetRedux } from './slice';

type Id = string | undefined;

/**
 * Shared empty lists: a new `[]` on each read would look like a change to `useAppSelector` and
 * cause needless renders.
 */
const EMPTY_MEMBERS_ARRAY: GroupMemberGetRedux[] = [];
const EMPTY_PUBKEYS_ARRAY: string[] = [];
const EMPTY_ADMINS_ARRAY: string[] = [];

export const selectMembersOfGroup = (state: InboxState, groupId: Id): GroupMemberGetRedux[] =>
  (PubKey.is03Pubkey(groupId) && state.groups.members[groupId]) || EMPTY_MEMBERS_ARRAY;

/**
 * `map` makes a new array, so the result is cached until the member list itself is replaced.
 */
export const selectLibMembersPubkeys = createSelector([selectMembersOfGroup], members =>
  members.length > 0 ? members.map(member => member.pubkeyHex) : EMPTY_PUBKEYS_ARRAY,
);
export const selectLibAdminsPubkeys = createSelector([selectMembersOfGroup], members =>
  members.length > 0
    ? members.filter(member => member.nominatedAdmin).map(member => member.pubkeyHex)
    : EMPTY_ADMINS_ARRAY,
);

const selectInfo = (state: InboxState, groupId: Id) =>
  PubKey.is03Pubkey(groupId) ? state.groups.infos[groupId] : undefined;

export const useLibGroupMembers = (groupId: Id) =>
  useAppSelector(state => selectLibMembersPubkeys(state, groupId));
export const useLibGroupDescription = (groupId: Id) =>
  useAppSelector(state => selectInfo(state, groupId)?.description ?? '');

/**
 * Undefined if the group is unknown or has no such member.
 */
export const useMember = (memberId: Id, groupId: Id) =>
  useAppSelector(state =>
    selectMembersOfGroup(state, groupId).find(member => member.pubkeyHex === memberId),
  );

/**
 * This flag and the three below apply to all groups together, not to one group.
 */
export const useIsCreatingGroupFromUIPending = () =>
  useAppSelector(state => state.groups.creationFromUIPending);
export const useMemberGroupChangePending = () =>
  useAppSelector(state => state.groups.memberChangesFromUIPending);
export const useGroupNameChangeFromUIPending = () =>
  useAppSelector(state => state.groups.nameChangesFromUIPending);
export const useGroupAvatarChangeFromUIPending = () =>
  useAppSelector(state => state.groups.avatarChangeFromUIPending);
