import { useAvatarOfRoomIsUploading } from '../../../store/communities/hooks';
import { useGroupAvatarChangeFromUIPending } from '../../../store/groups/selectors';
import { useOurAvatarIsUploading } from '../../../store/user/selectors';

/** Only communities have a flag each: whatever else is on its way makes this dialog wait, too. */
export function useIsPictureChanging(conversationId: string): boolean {
  const isOursChanging = useOurAvatarIsUploading();
  const isGroupChanging = useGroupAvatarChangeFromUIPending();
  const isRoomChanging = useAvatarOfRoomIsUploading(conversationId);
  return isOursChanging || isGroupChanging || isRoomChanging;
}
