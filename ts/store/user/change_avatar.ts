/**
 * Async actions that change and remove our profile picture. `state.user` shows whether one is running or has
 * failed.
 */
import { createAsyncThunk } from '@reduxjs/toolkit';
import { tStripped } from '../../localization/locale_tools';
import {
  clearOurAvatar as clear,
  uploadAndSetOurAvatarShared,
} from '../../messaging/profiles/our_avatar';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { finishBeforeClosing } from '../../util/unfinished_work';
import { createChange } from '../create_change';
import { prepareToClose } from '../dialogs/prepare_to_close';
import { userSettingsModal } from '../dialogs/slice';
import type { InboxState } from '../store';

interface NewAvatar {
  mainAvatarDecrypted: Uint8Array;
}

/** Uploads a new profile picture. Resolves to true if that has succeeded. */
export const updateOurAvatar = createAsyncThunk(
  'user/updateOurAvatar',
  async ({ mainAvatarDecrypted }: NewAvatar, { dispatch, getState }) => {
    const closeDialog = prepareToClose('editProfilePictureModal');
    const uploading = uploadAndSetOurAvatarShared({
      decryptedAvatarData: mainAvatarDecrypted,
      context: 'uploadNewAvatar',
    });
    const uploaded = await finishBeforeClosing(uploading).catch(error => {
      log.error('our picture was not changed:', error);
      return null;
    });
    const { modals, user } = getState() as InboxState;
    const isDialogOpen = modals.editProfilePictureModal?.conversationId === user.ourNumber;
    // The open dialog shows the failure itself.
    if (!uploaded && !isDialogOpen) {
      ToastUtils.pushToastError('profileErrorUpdate', tStripped('profileErrorUpdate'));
    }
    // Don't open the settings again if a call or a notification has opened a chat in the meantime.
    if (uploaded && closeDialog() && modals.userSettingsModal) {
      dispatch(userSettingsModal({ userSettingsPage: 'default' }));
    }
    return uploaded !== null;
  },
);

export const clearOurAvatar = createChange('user/clearOurAvatar', async () => {
  const closeDialog = prepareToClose('editProfilePictureModal');
  await clear();
  closeDialog();
});
