/** What the dialog of our picture asks for. While it runs, and after it has failed, `state.user` says so. */
import { createAsyncThunk } from '@reduxjs/toolkit';
import { clearOurAvatar as clear } from '../../messaging/profiles/clear_our_avatar';
import { uploadAndSetOurAvatarShared } from '../../messaging/profiles/upload_our_avatar';
import { closeModalOf, userSettingsModal } from '../dialogs/slice';
import type { InboxState } from '../store';

interface NewAvatar {
  mainAvatarDecrypted: Uint8Array;
}

/** Gives whether we have the picture now. */
export const updateOurAvatar = createAsyncThunk(
  'user/updateOurAvatar',
  async ({ mainAvatarDecrypted }: NewAvatar, { dispatch, getState }) => {
    const uploaded = await uploadAndSetOurAvatarShared({
      decryptedAvatarData: mainAvatarDecrypted,
      context: 'uploadNewAvatar',
    });
    const { modals, user } = getState() as InboxState;
    // whoever has closed the dialog meanwhile is somewhere else
    if (uploaded && modals.editProfilePictureModal?.conversationId === user.ourNumber) {
      dispatch(closeModalOf({ slot: 'editProfilePictureModal', conversationId: user.ourNumber }));
      dispatch(userSettingsModal({ userSettingsPage: 'default' }));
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
