/** A copy of the groups in our own configuration. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { UserGroup } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { toHex } from '../../util/string';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';

export type UserGroupGetRedux = Omit<UserGroup, 'authData' | 'secretKey'> & {
  authDataHex: string | null;
  /** Empty or null if we aren't an admin. */
  secretKeyHex: string | null;
};

interface UserGroupState {
  userGroups: Record<GroupPubkeyType, UserGroupGetRedux>;
}

export const initialUserGroupState: UserGroupState = { userGroups: {} };

export const userGroupSlice = createSlice({
  name: 'userGroup',
  initialState: initialUserGroupState,
  reducers: {
    refreshUserGroupsSlice(state, { payload }: PayloadAction<UserGroup[]>) {
      state.userGroups = Object.fromEntries(
        payload.map(group => [group.pubkeyHex, makeUserGroupGetRedux(group)]),
      );
    },
  },
});

export const { refreshUserGroupsSlice } = userGroupSlice.actions;

/**
 * Returns true if we haven't answered the invitation to this group. Returns false for people, communities and
 * legacy groups.
 */
export function isInvitePending(groups: UserGroupState['userGroups'], id?: string): boolean {
  return PubKey.is03Pubkey(id) && Boolean(groups[id]?.invitePending);
}

function makeUserGroupGetRedux({ authData, secretKey, ...group }: UserGroup): UserGroupGetRedux {
  return {
    ...group,
    authDataHex: authData && toHex(authData),
    secretKeyHex: secretKey && toHex(secretKey),
  };
}

type Id = string | undefined;

/**
 * Returns a group in our configuration. Returns undefined for people, communities, legacy groups and unknown
 * groups.
 */
export const getUserGroup = (state: InboxState, id: Id) =>
  PubKey.is03Pubkey(id) ? state.userGroups.userGroups[id] : undefined;

const useGroup = <Value>(id: Id, read: (group: UserGroupGetRedux) => Value) =>
  useAppSelector(state => {
    const group = getUserGroup(state, id);
    return group && read(group);
  });

export const useLibGroupKicked = (id: Id) => useGroup(id, group => group.kicked);
export const useLibGroupDestroyed = (id: Id) => useGroup(id, group => group.destroyed);
export const useLibGroupWeHaveSecretKey = (id: Id) =>
  Boolean(useGroup(id, group => group.secretKeyHex));
