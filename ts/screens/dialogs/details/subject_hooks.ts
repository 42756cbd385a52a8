/** Hooks for the dialog that changes the details of our profile, a community or a group. */
import {
  useChangeDetailsOfRoomPending,
  useRoomDescription,
} from '../../../store/communities/hooks';
import { useIsMe, useIsPublic } from '../../../store/conversations/hooks';
import {
  useGroupNameChangeFromUIPending,
  useLibGroupDescription,
} from '../../../store/groups/selectors';
import type { PartDetail } from './field_errors';

/**
 * Our own conversation is recognized first, and whatever is neither ours nor public counts as a
 * group. Both hooks run before the first return, because React needs the same hooks in each
 * render.
 */
export function usePartDetail(conversationId: string): PartDetail {
  const isMe = useIsMe(conversationId);
  const isPublic = useIsPublic(conversationId);
  if (isMe) return 'profile';
  return isPublic ? 'community' : 'group';
}

/**
 * `||` also skips an empty room description, so the group's text is used whenever the room has
 * none.
 */
export function useDescription(conversationId: string): string {
  const ofRoom = useRoomDescription(conversationId);
  const ofGroup = useLibGroupDescription(conversationId);
  return ofRoom || ofGroup;
}

/**
 * The room state is looked up by conversation, whereas the group state takes no id.
 */
export function useIsChangePending(conversationId: string): boolean {
  const isPublic = useIsPublic(conversationId);
  const isGroupPending = useGroupNameChangeFromUIPending();
  const isRoomPending = useChangeDetailsOfRoomPending(conversationId);
  return isPublic ? isRoomPending : isGroupPending;
}
