/**
 * Async actions for the dialogs in which admins change a community. They close the dialog once the server has
 * accepted the change.
 */
import { createAsyncThunk } from '@reduxjs/toolkit';
import {
  changeRoomDetailsTolvanV3,
  changeRoomPicture,
} from '../../messaging/communities/change_details';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { closeModalOf } from '../dialogs/slice';

interface DetailsChange {
  conversationId: string;
  newName: string;
  newDescription: string;
}

interface AvatarChange {
  conversationId: string;
  /** The object URL of the new picture, already in its final size. */
  avatarObjectUrl: string;
}

/**
 * Changes the name and description of a community. Fulfilled with true if the server has accepted the change.
 */
export const roomDetailsChange = createAsyncThunk(
  'tolvan/roomDetailsChange',
  async ({ conversationId, newName, newDescription }: DetailsChange, { dispatch }) => {
    const isDone = await changeRoomDetailsTolvanV3(conversationId, newName, newDescription);
    if (isDone) dispatch(closeModalOf({ slot: 'updateConversationDetailsModal', conversationId }));
    else ToastUtils.pushGenericError();
    return isDone;
  },
);

/** Changes the picture of a community. Fulfilled with true if the server has accepted the change. */
export const roomAvatarChange = createAsyncThunk(
  'tolvan/roomAvatarChange',
  async ({ conversationId, avatarObjectUrl }: AvatarChange, { dispatch }) => {
    try {
      const isDone = await changeRoomPicture(conversationId, avatarObjectUrl);
      if (isDone) dispatch(closeModalOf({ slot: 'editProfilePictureModal', conversationId }));
      else ToastUtils.pushGenericError();
      return isDone;
    } catch (error) {
      log.warn('the picture of a community was not changed:', error);
      ToastUtils.pushGenericError();
      throw error;
    }
  },
);
