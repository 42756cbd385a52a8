/*
 * Draws the modal for picking, previewing, saving and removing a picture, with labels and buttons
 * that depend on the kind of conversation. pickPicture turns the chosen file into a Blob that is
 * kept in local state, and nothing is uploaded until Save passes it to useSavePicture. The
 * progress of an upload comes back from the store through useIsPictureChanging, because save and
 * remove return nothing to wait for. Processing a file and uploading it both count as loading,
 * which disables the buttons and ignores clicks on the picture.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { pickFileForAvatar } from '../../../messaging/attachments/avatar_image';
import type { DialogOptions } from '../../../shared/dialogs';
import { useAvatarOfRoomIsUploading } from '../../../store/communities/hooks';
import { useAvatarPath, useIsMe, useIsPublic } from '../../../store/conversations/hooks';
import { useUserSettingsModal } from '../../../store/dialogs/hooks';
import { updateEditProfilePictureModal, userSettingsModal } from '../../../store/dialogs/slice';
import { useGroupAvatarChangeFromUIPending } from '../../../store/groups/selectors';
import { useAppDispatch } from '../../../store/hooks';
import { useOurAvatarIsUploading, useOurAvatarUploadFailed } from '../../../store/user/selectors';
import { ModalAction, ModalActions } from '../../../ui/dialog/ModalActions';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { Flex } from '../../../ui/layout/Flex';
import { SpacerLG, SpacerSM } from '../../../ui/layout/Spacer';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { log } from '../../../util/logger';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { UploadFirstImageButton } from '../../common/avatar/UploadFirstImageButton';
import { useObjectUrl } from '../../common/hooks/use_object_url';
import { ProfileAvatar } from '../../common/identity/ProfileHeader';
import { useSavePicture } from './use_save_picture';

/** Changes our own picture, or that of a group or community. Shows a preview before saving. */
export default function EditProfilePictureModal({
  conversationId,
}: DialogOptions['editProfilePictureModal']) {
  const dispatch = useAppDispatch();
  const isMe = useIsMe(conversationId);
  const areSettingsOpen = useUserSettingsModal() !== null;
  const isPublic = useIsPublic(conversationId);
  const avatarPath = useAvatarPath(conversationId);
  // Undefined means that there is no unsaved picture. Save is disabled then.
  const [picked, setPicked] = useState<Blob>();
  const previewUrl = useObjectUrl(picked);
  const [isProcessing, setIsProcessing] = useState(false);
  // Set by a click on Remove and never set back while the dialog is mounted. It keeps the avatar
  // on screen once avatarPath is gone; without it, the dialog would switch to the button for a
  // first upload.
  const [isRemoving, setIsRemoving] = useState(false);
  const isChanging = useIsPictureChanging(conversationId);
  // isProcessing covers the work on a file before there is anything to save, so the text
  // "updating" is left out during that phase.
  const isLoading = isChanging || isProcessing;
  const { save, remove } = useSavePicture(conversationId);

  const close = () => {
    dispatch(updateEditProfilePictureModal(null));
    // Don't open the settings again if a call or a notification has opened a chat in the meantime.
    if (isMe && areSettingsOpen) dispatch(userSettingsModal({ userSettingsPage: 'default' }));
  };
  const pick = async () => {
    // The current Blob is passed in so that it can come back if choosing fails, since setPicked
    // replaces the state with whatever is returned.
    if (!isLoading) setPicked(await pickPicture(picked, setIsProcessing));
  };
  const clear = () => {
    setPicked(undefined);
    // For a community, clearing also closes the dialog. Otherwise it stays open, and Remove takes
    // the place of Clear.
    if (isPublic) dispatch(updateEditProfilePictureModal(null));
  };
  // Clear and Remove share one place: Clear drops the unsaved picture, Remove deletes the saved
  // one. A community gets no Remove button, and the remove function has no case for it either.
  return (
    <VessaWrapperModal
      modalId="editProfilePictureModal"
      headerChildren={
        <ModalBasicHeader
          title={tr(isPublic ? 'setCommunityDisplayPicture' : 'profileDisplayPictureSet')}
          showExitIcon={!isLoading}
        />
      }
      onClose={close}
      buttonChildren={
        <ModalActions>
          <ModalAction
            text={tr('save')}
            disabled={!picked || isLoading}
            dataTestId="save-button-profile-update"
            onClick={() => picked && save(picked)}
          />
          {picked ? (
            <ModalAction text={tr('clear')} isDanger disabled={isLoading} onClick={clear} />
          ) : (
            !isPublic && (
              <ModalAction
                text={tr('remove')}
                isDanger
                disabled={!avatarPath || isLoading}
                onClick={() => {
                  setIsRemoving(true);
                  remove();
                }}
              />
            )
          )}
        </ModalActions>
      }
    >
      <SpacerLG />
      {picked || avatarPath || isRemoving ? (
        <ProfileAvatar
          conversationId={conversationId}
          avatarPath={avatarPath}
          newAvatarObjectUrl={previewUrl}
          avatarSize={AvatarSize.XL}
          onAvatarClick={pick}
          onPlusAvatarClick={pick}
        />
      ) : (
        <UploadFirstImageButton onClick={pick} />
      )}
      {isMe && <UploadFailed />}
      {isLoading ? (
        <>
          <SpacerSM />
          {isMe && !isProcessing && tr('updating')}
          <VessaSpinner $loading $height="30px" />
        </>
      ) : (
        <SpacerLG />
      )}
    </VessaWrapperModal>
  );
}

/**
 * Lets the user choose a picture, and returns it. Returns the current one if no file was chosen, and
 * undefined if the file isn't a picture.
 */
async function pickPicture(
  current: Blob | undefined,
  setIsProcessing: (isProcessing: boolean) => void,
): Promise<Blob | undefined> {
  // There are two ways to end up without a new picture. An error keeps the current one, while a
  // result without bytes replaces it with undefined. With a picture already picked, the first
  // leaves the preview alone and the second clears it.
  try {
    const avatar = (await pickFileForAvatar(setIsProcessing))?.mainAvatarDetails;
    // The cast changes only the type, not the bytes: the typings of Blob don't accept an array
    // that might lie on a SharedArrayBuffer.
    const bytes = avatar?.outputBuffer as Uint8Array<ArrayBuffer> | undefined;
    // Without bytes this gives undefined. An empty Blob would be truthy and would enable Save.
    return bytes && new Blob([bytes], { type: avatar?.contentType });
  } catch (error) {
    log.info('no picture was chosen:', error);
    return current;
  }
}

/** The error that is shown after a failed upload of our own picture, until another upload succeeds. */
function UploadFailed() {
  // The flag concerns only our own picture, so the dialog draws this component just for ourselves.
  if (!useOurAvatarUploadFailed()) return null;
  return (
    <Flex
      $container
      $alignItems="center"
      $flexGap="var(--margins-xs)"
      $margin="var(--margins-sm) 0 0"
      style={{ color: 'var(--danger-color)' }}
    >
      <LucideIcon
        unicode={LUCIDE_ICONS_UNICODE.TRIANGLE_ALERT}
        iconSize="small"
        iconColor="currentColor"
      />
      {tr('profileErrorUpdate')}
    </Flex>
  );
}

/**
 * Returns true while a picture is uploaded. All groups share one flag, so a change in one group also blocks
 * the dialog of another group.
 */
function useIsPictureChanging(conversationId: string): boolean {
  // Call all three hooks before combining their results. In a single chain of ||, a true value
  // would skip the hooks after it, and React would see a different number of hooks from one render
  // to the next. Only the last hook gets the conversation's id, so an upload of our own picture
  // also blocks the dialog of a group or community.
  const isOursChanging = useOurAvatarIsUploading();
  const isGroupChanging = useGroupAvatarChangeFromUIPending();
  const isRoomChanging = useAvatarOfRoomIsUploading(conversationId);
  return isOursChanging || isGroupChanging || isRoomChanging;
}
