/** What is known of each group. The configuration is where it is kept, and changed. */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { isEqual } from 'lodash';
import type { GroupInfo, GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { getLoadedGroup } from '../../messaging/groups/loaded_groups';
import type { GroupPubkeyType } from '../../shared/pub_key';

export type GroupMemberGetRedux = Pick<
  GroupMember,
  'pubkeyHex' | 'name' | 'memberStatus' | 'nominatedAdmin' | 'supplement'
>;

interface GroupReading {
  groupPk: GroupPubkeyType;
  /** missing when it is gone */
  group?: { info: GroupInfo; members: GroupMember[] };
}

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
    groupsRead({ infos, members }, { payload }: PayloadAction<GroupReading[]>) {
      for (const { groupPk, group } of payload) {
        keep(infos, groupPk, group?.info);
        keep(members, groupPk, group?.members.map(makeGroupMemberGetRedux));
      }
    },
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

export const readLoadedGroups = (ids: GroupPubkeyType[]) =>
  groupInfoActions.groupsRead(ids.map(groupPk => ({ groupPk, group: getLoadedGroup(groupPk) })));

/** Groups are read again after every poll, mostly without a change that anybody should hear of. */
function keep<Value>(values: Record<string, Value>, groupPk: string, value?: Value): void {
  if (value === undefined) delete values[groupPk];
  else if (!isEqual(values[groupPk], value)) values[groupPk] = value;
}

function makeGroupMemberGetRedux(member: GroupMember): GroupMemberGetRedux {
  const { pubkeyHex, name, memberStatus, nominatedAdmin, supplement } = member;
  return { pubkeyHex, name, memberStatus, nominatedAdmin, supplement };
}
