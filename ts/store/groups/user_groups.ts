/** Our groups as our own configuration lists them. */
import { createSlice } from '@reduxjs/toolkit';
import type { UserGroup } from '../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../shared/pub_key';

export type UserGroupGetRedux = Omit<UserGroup, 'authData' | 'secretKey'> & {
  authDataHex: string | null;
  /** empty or null when we are no admin */
  secretKeyHex: string | null;
};

interface UserGroupState {
  userGroups: Record<GroupPubkeyType, UserGroupGetRedux>;
}

export const initialUserGroupState: UserGroupState = { userGroups: {} };

export const userGroupSlice = createSlice({
  name: 'userGroup',
  initialState: initialUserGroupState,
  reducers: {},
});
