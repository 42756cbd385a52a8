/**
 * Async actions with which dialogs create and change groups. While one runs, its flag in `state.groups` is
 * true.
 */
import { createAsyncThunk, type Dispatch } from '@reduxjs/toolkit';
import { changeGroupName } from '../../messaging/groups/change_details';
import { changeGroupMembers } from '../../messaging/groups/change_members';
import { changeGroupPicture, removeGroupPicture } from '../../messaging/groups/change_picture';
import { createGroup } from '../../messaging/groups/create_group';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';
import { finishBeforeClosing } from '../../util/unfinished_work';
import { openConversationWithMessages } from '../conversations/open_conversation';
import { closeModalOf } from '../dialogs/slice';
import { sectionActions } from '../section/slice';

type Input<Run extends (input: never) => unknown> = Parameters<Run>[0];

export const initNewGroupInWrapper = makeAction(
  'initNewGroupInWrapper',
  async (group: Input<typeof createGroup>, dispatch) => {
    const conversationKey = await createGroup(group);
    dispatch(sectionActions.resetLeftOverlayMode());
    // The group exists now, so don't fail if it can't be opened.
    await openConversationWithMessages(conversationKey).catch(error => {
      log.warn('opening the new group failed:', error);
    });
  },
  // Show no error notice, because `createGroup` has already shown one.
  false,
);

export const currentDeviceGroupMembersChange = makeAction(
  'currentDeviceGroupMembersChange',
  (change: Input<typeof changeGroupMembers>) => changeGroupMembers(change),
);

export const currentDeviceGroupNameChange = makeAction(
  'currentDeviceGroupNameChange',
  async (change: Input<typeof changeGroupName>, dispatch) => {
    await changeGroupName(change);
    const conversationId = change.groupPk;
    dispatch(closeModalOf({ slot: 'updateConversationDetailsModal', conversationId }));
  },
);

export const currentDeviceGroupAvatarChange = makeAction(
  'currentDeviceGroupAvatarChange',
  async (change: Input<typeof changeGroupPicture>, dispatch) => {
    await changeGroupPicture(change);
    dispatch(closeModalOf({ slot: 'editProfilePictureModal', conversationId: change.groupPk }));
  },
);

export const currentDeviceGroupAvatarRemoval = makeAction(
  'currentDeviceGroupAvatarRemoval',
  async (removal: Input<typeof removeGroupPicture>, dispatch) => {
    await removeGroupPicture(removal);
    dispatch(closeModalOf({ slot: 'editProfilePictureModal', conversationId: removal.groupPk }));
  },
);

/**
 * Creates an async action. If it fails, logs the error and shows a notice. The dialog stays open, so that the
 * user can try again.
 */
function makeAction<Change>(
  name: string,
  run: (change: Change, dispatch: Dispatch) => Promise<void>,
  tellsOfFailure = true,
) {
  return createAsyncThunk(`group/${name}`, async (change: Change, { dispatch }) => {
    try {
      await finishBeforeClosing(run(change, dispatch));
    } catch (error) {
      log.error(`${name} failed:`, error);
      if (tellsOfFailure) ToastUtils.pushGenericError();
      throw error;
    }
  });
}
