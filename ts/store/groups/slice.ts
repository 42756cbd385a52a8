/** What is known of each group. The configuration is where it is kept, and changed. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { GroupInfo, GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../shared/pub_key';

export type GroupMemberGetRedux = Pick<
  GroupMember,
  'pubkeyHex' | 'name' | 'memberStatus' | 'nominatedAdmin' | 'supplement'
>;

export interface GroupState {
  /** a group has both, or neither */
  infos: Record<GroupPubkeyType, GroupInfo>;
  members: Record<GroupPubkeyType, GroupMemberGetRedux[]>;
  creationFromUIPending: boolean;
  memberChangesFromUIPending: boolean;
  nameChangesFromUIPending: boolean;
  avatarChangeFromUIPending: boolean;
  creationMembersSelected: string[];
  creationGroupName: string;
}

export const initialGroupState: GroupState = {
  infos: {},
  members: {},
  creationFromUIPending: false,
  memberChangesFromUIPending: false,
  nameChangesFromUIPending: false,
  avatarChangeFromUIPending: false,
  creationMembersSelected: [],
  creationGroupName: '',
};

export const groupSlice = createSlice({
  name: 'group',
  initialState: initialGroupState,
  reducers: {
    /** what the next new group is to be called */
    updateGroupCreationName(state, { payload }: PayloadAction<{ name: string }>) {
      state.creationGroupName = payload.name;
    },
    /** who is to be in it */
    setSelectedGroupMembers(state, { payload }: PayloadAction<{ membersToSet: string[] }>) {
      state.creationMembersSelected = [...new Set(payload.membersToSet)];
    },
  },
});

export const groupInfoActions = groupSlice.actions;
