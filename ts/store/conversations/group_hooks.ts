/** Hooks that take the id of a group or community, and return its kind, its members or our role in it. */
import { shallowEqual } from 'react-redux';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import { PubKey } from '../../shared/pub_key';
import { createSelector } from '../create_selector';
import {
  selectLibAdminsPubkeys,
  selectLibMembersPubkeys,
  selectMembersOfGroup,
} from '../groups/selectors';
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
/** Legacy groups can only be read and deleted. */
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

/**
 * Returns the sorted ids of all admins. Includes those whom a community doesn't show to others, and us by our
 * account id instead of a blinded id.
 */
export const useGroupAdmins = (id: Id): string[] =>
  useAppSelector(state => selectGroupAdmins(state, id));
/**
 * Returns true if we are an admin. In a group, returns false until we have received its admin key, because we
 * can't change anything without it.
 */
export const useWeAreAdmin = (id: Id) => {
  const isListed = useAppSelector(state => selectWeAreAdmin(state, id));
  const hasKey = useLibGroupWeHaveSecretKey(id);
  return isListed && (hasKey || !PubKey.is03Pubkey(id));
};
/**
 * Returns true if we are an admin of a group and have its key. Returns false for communities, which have no
 * key.
 */
export const useWeAreAdminWithKey = (id: Id) => {
  const weAreAdmin = useWeAreAdmin(id);
  return weAreAdmin && PubKey.is03Pubkey(id);
};
/**
 * Returns true if we are the only admin. Ignores admins who haven't accepted their promotion, since they
 * can't manage the group yet.
 */
export const useWeAreLastAdmin = (id: Id) =>
  useAppSelector(
    state =>
      selectWeAreAdmin(state, id) &&
      !selectGroupAdmins(state, id).some(
        admin => admin !== state.user.ourNumber && hasAcceptedToBeAdmin(state, id, admin),
      ),
  );
export const useWeAreCommunityAdminOrModerator = (id: Id) =>
  useAppSelector(state => {
    if (!id || !getConversationPropsById(state, id)?.isPublic) return false;
    const moderators = state.tolvanRoomInfo.rooms[id]?.moderators ?? [];
    return selectWeAreAdmin(state, id) || moderators.includes(state.user.ourNumber);
  });

/** Returns the ids of the group's members. Returns an empty list for people and communities. */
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

function hasAcceptedToBeAdmin(state: InboxState, id: Id, admin: string): boolean {
  if (!PubKey.is03Pubkey(id)) return true;
  const member = selectMembersOfGroup(state, id).find(({ pubkeyHex }) => pubkeyHex === admin);
  return member?.memberStatus === 'PROMOTION_ACCEPTED';
}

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
