/**
 * Async actions with which dialogs create and change groups. While one runs, its flag in `state.groups` is
 * true.
 */
import { changeGroupName } from '../../messaging/groups/change_details';
import { changeGroupMembers } from '../../messaging/groups/change_members';
import { changeGroupPicture, removeGroupPicture } from '../../messaging/groups/change_picture';
import { createGroup } from '../../messaging/groups/create_group';
import { createChange } from '../create_change';
import { prepareToClose } from '../dialogs/prepare_to_close';

/**
 * Takes the argument type from the function that does the work, so that an action and its function
 * cannot drift apart. The `never` parameter lets functions with any input type match.
 */
type Input<Run extends (input: never) => unknown> = Parameters<Run>[0];

export const initNewGroupInWrapper = createChange(
  'group/initNewGroupInWrapper',
  (group: Input<typeof createGroup>) => createGroup(group),
  // Show no error notice, because `createGroup` has already shown one.
  false,
);

/**
 * Unlike the changes below, this one closes no dialog when it succeeds.
 */
export const currentDeviceGroupMembersChange = createChange(
  'group/currentDeviceGroupMembersChange',
  (change: Input<typeof changeGroupMembers>) => changeGroupMembers(change),
);

export const currentDeviceGroupNameChange = createChange(
  'group/currentDeviceGroupNameChange',
  async (change: Input<typeof changeGroupName>) => {
    // Note the open dialog before waiting. After the wait, this could pick up a dialog that the
    // user has opened again meanwhile, and close it.
    const closeDialog = prepareToClose('updateConversationDetailsModal');
    await changeGroupName(change);
    // Reached only if the change succeeded. An error skips this line and goes to `createChange`,
    // so the dialog stays open.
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
    // Removing a picture happens in the same dialog as choosing one, so both actions close the
    // same slot.
    const closeDialog = prepareToClose('editProfilePictureModal');
    await removeGroupPicture(removal);
    closeDialog();
  },
);
