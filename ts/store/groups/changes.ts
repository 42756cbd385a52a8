/**
 * Async actions with which dialogs create and change groups. While one runs, its flag in `state.groups` is
 * true.
 */
import { changeGroupName } from '../../messaging/groups/change_details';
import { changeGroupMembers } from '../../messaging/groups/change_members';
import { changeGroupPicture, removeGroupPicture } from '../../messaging/groups/change_picture';
import { createGroup } from '../../messaging/groups/create_group';
import { log } from '../../util/logger';
import { openConversationWithMessages } from '../conversations/open_conversation';
import { createChange } from '../create_change';
import { prepareToClose } from '../dialogs/prepare_to_close';
import { sectionActions } from '../section/slice';

type Input<Run extends (input: never) => unknown> = Parameters<Run>[0];

export const initNewGroupInWrapper = createChange(
  'group/initNewGroupInWrapper',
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

export const currentDeviceGroupMembersChange = createChange(
  'group/currentDeviceGroupMembersChange',
  (change: Input<typeof changeGroupMembers>) => changeGroupMembers(change),
);

export const currentDeviceGroupNameChange = createChange(
  'group/currentDeviceGroupNameChange',
  async (change: Input<typeof changeGroupName>) => {
    const closeDialog = prepareToClose('updateConversationDetailsModal');
    await changeGroupName(change);
    closeDialog();
  },
);

export const currentDeviceGroupAvatarChange = createChange(
  'group/currentDeviceGroupAvatarChange',
  async (change: Input<typeof changeGroupPicture>) => {
    const closeDialog = prepareToClose('editProfilePictureModal');
    await changeGroupPicture(change);
    closeDialog();
  },
);

export const currentDeviceGroupAvatarRemoval = createChange(
  'group/currentDeviceGroupAvatarRemoval',
  async (removal: Input<typeof removeGroupPicture>) => {
    const closeDialog = prepareToClose('editProfilePictureModal');
    await removeGroupPicture(removal);
    closeDialog();
  },
);
