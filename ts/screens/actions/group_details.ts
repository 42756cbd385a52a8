/** Actions on the name, the picture and the members of a group or community. */
import { ConvoHub } from '../../messaging/conversations/registry';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import {
  useIsGroupDestroyed,
  useIsGroupV2,
  useIsKickedFromGroup,
  useWeAreAdmin,
} from '../../store/conversations/group_hooks';
import {
  useIsActive,
  useIsBlocked,
  useIsClosedGroup,
  useIsMe,
  useIsPublic,
} from '../../store/conversations/hooks';
import {
  updateConversationDetailsModal,
  updateEditProfilePictureModal,
  updateGroupMembersModal,
  updateInviteContactModal,
} from '../../store/dialogs/slice';
import { dispatch } from '../../store/page_store';
import { getFeatureFlagMemo } from '../../util/feature_flags';

/** Returns true if the group can't be managed: we were removed, or it is blocked or inactive. */
export function useGroupCommonNoShow(conversationId: string | undefined): boolean {
  const isKicked = useIsKickedFromGroup(conversationId);
  const isBlocked = useIsBlocked(conversationId);
  const isActive = useIsActive(conversationId);
  return isKicked || isBlocked || !isActive;
}

export function useShowInviteContactToGroupCb(
  conversationId: string | undefined,
): (() => void) | null {
  const isGroupV2 = useIsGroupV2(conversationId);
  const isKicked = useIsKickedFromGroup(conversationId);
  const isBlocked = useIsBlocked(conversationId);
  const isDestroyed = useIsGroupDestroyed(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  if (!conversationId || !isGroupV2 || isKicked || isBlocked || isDestroyed || !weAreAdmin) {
    return null;
  }
  return () => dispatch(updateInviteContactModal({ conversationId }));
}

/**
 * The settings dialog has two rows that open the list of members: one for admins (`asAdmin`) and one for
 * other members. Returns the function for a click on the row, or null if the row is not meant for us.
 */
export function useShowGroupMembersCb(
  conversationId: string | undefined,
  { asAdmin }: { asAdmin: boolean },
): (() => void) | null {
  const isGroup = useIsClosedGroup(conversationId);
  const isOver = useGroupCommonNoShow(conversationId);
  const isDestroyed = useIsGroupDestroyed(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  if (!conversationId || !isGroup || isOver || isDestroyed || weAreAdmin !== asAdmin) return null;
  return () => void showUpdateGroupMembersByConvoId(conversationId);
}

export function useShowUpdateGroupOrCommunityDetailsCb(
  conversationId: string | undefined,
): (() => void) | null {
  const isGroupV2 = useIsGroupV2(conversationId);
  const isPublic = useIsPublic(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  const isOver = useGroupCommonNoShow(conversationId);
  if (!conversationId || !weAreAdmin || !(isPublic || (isGroupV2 && !isOver))) return null;
  return () => void showUpdateGroupOrCommunityDetailsByConvoId(conversationId);
}

/**
 * Returns a function that opens the dialog for changing a picture: our own, or that of a group or community
 * that we manage.
 */
export function useEditProfilePictureCallback(
  conversationId: string | undefined,
): (() => void) | null {
  const isMe = useIsMe(conversationId);
  const isGroupV2 = useIsGroupV2(conversationId);
  const isPublic = useIsPublic(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  const canHavePicture = isPublic || (isGroupV2 && getFeatureFlagMemo('useClosedGroupV2QAButtons'));
  if (!conversationId || !(isMe || (weAreAdmin && canHavePicture))) return null;
  return () => dispatch(updateEditProfilePictureModal({ conversationId }));
}

async function showUpdateGroupOrCommunityDetailsByConvoId(conversationId: string): Promise<void> {
  await makeMembersKnown(conversationId);
  dispatch(updateConversationDetailsModal({ conversationId }));
}

async function showUpdateGroupMembersByConvoId(conversationId: string): Promise<void> {
  await makeMembersKnown(conversationId);
  dispatch(updateGroupMembersModal({ conversationId }));
}

/**
 * Creates a conversation for each member who has none yet, since the member's name and picture are stored
 * there.
 */
async function makeMembersKnown(conversationId: string): Promise<void> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo?.isClosedGroup()) return;
  const { PRIVATE } = ConversationTypeEnum;
  await Promise.all(
    convo.getGroupMembers().map(member => ConvoHub.use().getOrCreateAndWait(member, PRIVATE)),
  );
}
