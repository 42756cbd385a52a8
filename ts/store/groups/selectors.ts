/** What the configuration says about the members of our groups. Of anything that is no such group: nothing. */
import { PubKey } from '../../shared/pub_key';
import { createSelector } from '../create_selector';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import type { GroupMemberGetRedux } from './slice';

type Id = string | undefined;

const EMPTY_MEMBERS_ARRAY: GroupMemberGetRedux[] = [];

export const selectMembersOfGroup = (state: InboxState, groupId: Id): GroupMemberGetRedux[] =>
  (PubKey.is03Pubkey(groupId) && state.groups.members[groupId]) || EMPTY_MEMBERS_ARRAY;

export const selectLibMembersPubkeys = createSelector([selectMembersOfGroup], members =>
  members.map(member => member.pubkeyHex),
);

export const useMember = (memberId: Id, groupId: Id) =>
  useAppSelector(state =>
    selectMembersOfGroup(state, groupId).find(member => member.pubkeyHex === memberId),
  );
