/*
 * Draws the picture of a conversation as something to click: if there is an avatar path it shows
 * the avatar, otherwise a button for uploading a first image. Both lead to the same action, which
 * dispatches the id of the conversation to the dialog state of the store, so that the picture
 * dialog opens for it.
 */
import { useAvatarPath } from '../../../store/conversations/hooks';
import { updateEditProfilePictureModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { UploadFirstImageButton } from '../../common/avatar/UploadFirstImageButton';
import { ProfileAvatar } from '../../common/identity/ProfileHeader';

/** The picture of a conversation. A click opens the dialog that changes it. */
export function EditablePicture({ conversationId }: { conversationId: string }) {
  const dispatch = useAppDispatch();
  const avatarPath = useAvatarPath(conversationId);
  const edit = () => dispatch(updateEditProfilePictureModal({ conversationId }));
  if (!avatarPath) return <UploadFirstImageButton onClick={edit} />;
  return (
    <ProfileAvatar
      conversationId={conversationId}
      avatarPath={avatarPath}
      avatarSize={AvatarSize.XL}
      onAvatarClick={edit}
      onPlusAvatarClick={edit}
      dataTestId="avatar-edit-profile-picture-dialog"
    />
  );
}
