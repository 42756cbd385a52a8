/**
 * Async actions that change and remove our profile picture. `state.user` shows whether one is running or has
 * failed.
 */
import { createAsyncThunk } from '@reduxjs/toolkit';
import {
  clearOurAvatar as clear,
  uploadAndSetOurAvatarShared,
} from '../../messaging/profiles/our_avatar';
import { closeModalOf, userSettingsModal } from '../dialogs/slice';
import type { InboxState } from '../store';

interface NewAvatar {
  mainAvatarDecrypted: Uint8Array;
}

/** Uploads a new profile picture. Resolves to true if that has succeeded. */
export const updateOurAvatar = createAsyncThunk(
  'user/updateOurAvatar',
  async ({ mainAvatarDecrypted }: NewAvatar, { dispatch, getState }) => {
    const uploaded = await uploadAndSetOurAvatarShared({
      decryptedAvatarData: mainAvatarDecrypted,
      context: 'uploadNewAvatar',
    });
    const { modals, user } = getState() as InboxState;
    if (uploaded && modals.editProfilePictureModal?.conversationId === user.ourNumber) {
      dispatch(closeModalOf({ slot: 'editProfilePictureModal', conversationId: user.ourNumber }));
      // Don't open the settings again if a call or a notification has opened a chat in the meantime.
      if (modals.userSettingsModal) dispatch(userSettingsModal({ userSettingsPage: 'default' }));
    }
    return uploaded !== null;
  },
);

export const clearOurAvatar = createAsyncThunk(
  'user/clearOurAvatar',
  async (_: undefined, { dispatch, getState }) => {
    await clear();
    const { ourNumber: conversationId } = (getState() as InboxState).user;
    dispatch(closeModalOf({ slot: 'editProfilePictureModal', conversationId }));
  },
);
