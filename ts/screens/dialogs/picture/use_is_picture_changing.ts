import { useAvatarOfRoomIsUploading } from '../../../store/communities/hooks';
import { useGroupAvatarChangeFromUIPending } from '../../../store/groups/selectors';
import { useOurAvatarIsUploading } from '../../../store/user/selectors';

/**
 * Returns true while a picture is uploaded. For groups there is only one flag, so a change in one group also
 * blocks the dialog of another.
 */
export function useIsPictureChanging(conversationId: string): boolean {
  const isOursChanging = useOurAvatarIsUploading();
  const isGroupChanging = useGroupAvatarChangeFromUIPending();
  const isRoomChanging = useAvatarOfRoomIsUploading(conversationId);
  return isOursChanging || isGroupChanging || isRoomChanging;
}
