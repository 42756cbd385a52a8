/**
 * Async actions for the dialogs in which admins change a community. They close the dialog once the server has
 * accepted the change.
 */
import {
  changeRoomDetailsTolvanV3,
  changeRoomPicture,
} from '../../messaging/communities/change_details';
import { ToastUtils } from '../../shared/notices';
import { createChange } from '../create_change';
import { prepareToClose } from '../dialogs/prepare_to_close';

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
export const roomDetailsChange = createChange(
  'tolvan/roomDetailsChange',
  async ({ conversationId, newName, newDescription }: DetailsChange) => {
    const closeDialog = prepareToClose('updateConversationDetailsModal');
    const isDone = await changeRoomDetailsTolvanV3(conversationId, newName, newDescription);
    if (isDone) closeDialog();
    else ToastUtils.pushGenericError();
    return isDone;
  },
);

/** Changes the picture of a community. Fulfilled with true if the server has accepted the change. */
export const roomAvatarChange = createChange(
  'tolvan/roomAvatarChange',
  async ({ conversationId, avatarObjectUrl }: AvatarChange) => {
    const closeDialog = prepareToClose('editProfilePictureModal');
    const isDone = await changeRoomPicture(conversationId, avatarObjectUrl);
    if (isDone) closeDialog();
    else ToastUtils.pushGenericError();
    return isDone;
  },
);
