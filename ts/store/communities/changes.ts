/**
 * Async actions for the dialogs in which admins change a community. They close the dialog once the server has
 * accepted the change.
 */
import { tStripped } from '../../localization/locale_tools';
import {
  changeRoomDetailsTolvanV3,
  changeRoomPicture,
  refreshRoomDetails,
} from '../../messaging/communities/change_details';
import { ConvoHub } from '../../messaging/conversations/registry';
import { ToastUtils } from '../../shared/notices';
import { createChange } from '../create_change';
import { prepareToClose } from '../dialogs/prepare_to_close';

interface DetailsChange {
  conversationId: string;
  newName?: string;
  newDescription?: string;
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
    else await tellOfFailure(conversationId, closeDialog);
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
    else await tellOfFailure(conversationId, closeDialog);
    return isDone;
  },
);

/** Shows why the change has failed. If we are no admin any more, also closes the dialog. */
async function tellOfFailure(conversationId: string, closeDialog: () => void): Promise<void> {
  const isKnown = await refreshRoomDetails(conversationId);
  if (!isKnown || ConvoHub.use().get(conversationId)?.weAreAdminUnblinded()) {
    ToastUtils.pushGenericError();
    return;
  }
  closeDialog();
  ToastUtils.pushToastError('noAdmin', tStripped('disappearingMessagesOnlyAdmins'));
}
