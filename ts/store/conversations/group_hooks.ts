/** What components ask about a group or a community by its id, and about our part in it. */
import { shallowEqual } from 'react-redux';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import { createSelector } from '../create_selector';
import { selectLibAdminsPubkeys, selectLibMembersPubkeys } from '../groups/selectors';
import {
  useLibGroupDestroyed,
  useLibGroupKicked,
  useLibGroupWeHaveSecretKey,
} from '../groups/user_groups';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import { getConversationPropsById, useConversationPropsById } from './hooks';

type Id = string | undefined;

export const useIsGroupV2 = (id: Id) =>
  useConversationPropsById(id)?.type === ConversationTypeEnum.GROUPV2 && PubKey.is03Pubkey(id);
/** Old groups can only be read and removed. */
export const useIsLegacyGroup = (id: Id) => {
  const convo = useConversationPropsById(id);
  return convo !== undefined && !convo.isPrivate && !convo.isPublic && PubKey.is05Pubkey(id);
};

export const useIsKickedFromGroup = (id: Id) => {
  const isKicked = useLibGroupKicked(id);
  const convo = useConversationPropsById(id);
  return Boolean(PubKey.is03Pubkey(id) ? isKicked : convo?.isKickedFromGroup);
};
export const useIsGroupDestroyed = (id: Id) => Boolean(useLibGroupDestroyed(id));

/** Sorted. Those of a community with its hidden ones, and with our account id where we are among them. */
export const useGroupAdmins = (id: Id): string[] =>
  useAppSelector(state => selectGroupAdmins(state, id));
export const useWeAreAdmin = (id: Id) => useAppSelector(state => selectWeAreAdmin(state, id));
/** Somebody new among the admins of a group gets its key later, and can act for everybody only then. */
export const useWeAreAdminWithKey = (id: Id) => {
  const weAreAdmin = useWeAreAdmin(id);
  const hasKey = useLibGroupWeHaveSecretKey(id);
  return weAreAdmin && hasKey;
};
export const useWeAreLastAdmin = (id: Id) =>
  useAppSelector(state => selectWeAreAdmin(state, id) && selectGroupAdmins(state, id).length === 1);
export const useWeAreCommunityAdminOrModerator = (id: Id) =>
  useAppSelector(state => {
    if (!id || !getConversationPropsById(state, id)?.isPublic) return false;
    const moderators = state.tolvanRoomInfo.rooms[id]?.moderators ?? [];
    return selectWeAreAdmin(state, id) || moderators.includes(state.user.ourNumber);
  });

/** None for people and communities. */
export const useSortedGroupMembers = (id: Id): string[] =>
  useAppSelector(state => getSortedGroupMembers(state, id), shallowEqual);

const selectGroupAdmins = createSelector(
  [
    (state: InboxState, id: Id) =>
      PubKey.is03Pubkey(id)
        ? selectLibAdminsPubkeys(state, id)
        : getConversationPropsById(state, id)?.groupAdmins,
  ],
  admins => (admins ?? []).filter(Boolean).sort(),
);

function selectWeAreAdmin(state: InboxState, id: Id): boolean {
  return selectGroupAdmins(state, id).includes(state.user.ourNumber);
}

const getSortedGroupMembers = createSelector(
  [
    (state: InboxState, id: Id) =>
      PubKey.is03Pubkey(id)
        ? selectLibMembersPubkeys(state, id)
        : getConversationPropsById(state, id)?.members,
  ],
  members => (members ?? []).filter(PubKey.is05Pubkey).sort(),
);
