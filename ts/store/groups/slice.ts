/**
 * The details and members of each group. They are copied from the group's configuration, where changes are
 * made.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import isEqual from 'lodash/isEqual.js';
import type { GroupInfo, GroupMember } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { getLoadedGroup } from '../../messaging/groups/loaded_groups';
import type { GroupPubkeyType } from '../../shared/pub_key';
import {
  currentDeviceGroupAvatarChange,
  currentDeviceGroupAvatarRemoval,
  currentDeviceGroupMembersChange,
  currentDeviceGroupNameChange,
  initNewGroupInWrapper,
} from './changes';

export type GroupMemberGetRedux = Pick<
  GroupMember,
  'pubkeyHex' | 'name' | 'memberStatus' | 'nominatedAdmin' | 'supplement'
>;

interface GroupReading {
  groupPk: GroupPubkeyType;
  /** Undefined if the group was removed. */
  group?: { info: GroupInfo; members: GroupMember[] };
}

interface GroupState {
  /** Each group has an entry in both records or in neither. */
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

/**
 * Each kind of change has one flag for all groups, because the screens allow only one such change at a time.
 */
const CHANGES = [
  ['creationFromUIPending', initNewGroupInWrapper],
  ['memberChangesFromUIPending', currentDeviceGroupMembersChange],
  ['nameChangesFromUIPending', currentDeviceGroupNameChange],
  ['avatarChangeFromUIPending', currentDeviceGroupAvatarChange],
  ['avatarChangeFromUIPending', currentDeviceGroupAvatarRemoval],
] as const;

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
    /** Sets the name of the group that is being created. */
    updateGroupCreationName(state, { payload }: PayloadAction<{ name: string }>) {
      state.creationGroupName = payload.name;
    },
    /** Sets the members of the group that is being created. */
    setSelectedGroupMembers(state, { payload }: PayloadAction<{ membersToSet: string[] }>) {
      state.creationMembersSelected = [...new Set(payload.membersToSet)];
    },
    addSelectedGroupMember(state, { payload }: PayloadAction<{ memberToAdd: string }>) {
      const { creationMembersSelected: selected } = state;
      if (!selected.includes(payload.memberToAdd)) selected.push(payload.memberToAdd);
    },
    removeSelectedGroupMember(state, { payload }: PayloadAction<{ memberToRemove: string }>) {
      state.creationMembersSelected = state.creationMembersSelected.filter(
        id => id !== payload.memberToRemove,
      );
    },
  },
  extraReducers(builder) {
    for (const [flag, change] of CHANGES) {
      const setFlag = (isPending: boolean) => (state: GroupState) => {
        state[flag] = isPending;
      };
      builder.addCase(change.pending, setFlag(true));
      builder.addCase(change.fulfilled, setFlag(false));
      builder.addCase(change.rejected, setFlag(false));
    }
  },
});

export const groupInfoActions = groupSlice.actions;

export const readLoadedGroups = (ids: GroupPubkeyType[]) =>
  groupInfoActions.groupsRead(ids.map(groupPk => ({ groupPk, group: getLoadedGroup(groupPk) })));

/**
 * Stores a value for a group, or removes it if `value` is undefined. Keeps the old object if nothing has
 * changed, since groups are read again after every poll.
 */
function keep<Value>(values: Record<string, Value>, groupPk: string, value?: Value): void {
  if (value === undefined) delete values[groupPk];
  else if (!isEqual(values[groupPk], value)) values[groupPk] = value;
}

function makeGroupMemberGetRedux(member: GroupMember): GroupMemberGetRedux {
  const { pubkeyHex, name, memberStatus, nominatedAdmin, supplement } = member;
  return { pubkeyHex, name, memberStatus, nominatedAdmin, supplement };
}
