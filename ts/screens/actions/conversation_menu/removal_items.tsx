/** Entries that remove something of the conversation around them, or the whole of it. */
import { deleteLegacyGroup } from '../../../messaging/conversations/remove/legacy_group';
import { useIsLegacyGroup } from '../../../store/conversations/group_hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { useConvoIdFromContext } from '../../common/contexts';
import { ActionMenuItem } from '../ActionMenuItem';
import { useClearAllMessagesCb } from '../remove/clear_messages';
import { useShowLeaveCommunityCb } from '../remove/community';
import { useDeleteDestroyedOrKickedGroupCb, useShowLeaveOrDeleteGroupCb } from '../remove/group';
import {
  useShowDeletePrivateContactCb,
  useShowDeletePrivateConversationCb,
} from '../remove/private_chat';

const { LOG_OUT, TRASH2 } = LUCIDE_ICONS_UNICODE;

/**
 * Shares the bin icon with the entries that delete a group, so the label alone tells them apart.
 */
export function DeletePrivateConversationMenuItem() {
  const remove = useShowDeletePrivateConversationCb({ conversationId: useConvoIdFromContext() });
  return (
    <ActionMenuItem label="conversationsDelete" iconType={TRASH2} isDangerAction action={remove} />
  );
}

/**
 * Separate from deleting the conversation: it has its own hook, and its icon is a name from the
 * icon table, not a glyph of the font.
 */
export function DeletePrivateContactMenuItem() {
  const remove = useShowDeletePrivateContactCb({ conversationId: useConvoIdFromContext() });
  return (
    <ActionMenuItem label="contactDelete" iconType="removeUser" isDangerAction action={remove} />
  );
}

export function LeaveCommunityMenuItem() {
  const leave = useShowLeaveCommunityCb(useConvoIdFromContext());
  return <ActionMenuItem label="communityLeave" iconType={LOG_OUT} isDangerAction action={leave} />;
}

/**
 * Has the icon and the colour of `LeaveCommunityMenuItem`, but groups and communities are left
 * through different hooks.
 */
export function LeaveGroupMenuItem() {
  const leave = useShowLeaveOrDeleteGroupCb('leave', useConvoIdFromContext());
  return <ActionMenuItem label="groupLeave" iconType={LOG_OUT} isDangerAction action={leave} />;
}

export function DeleteGroupMenuItem() {
  return <DeleteGroup action={useShowLeaveOrDeleteGroupCb('delete', useConvoIdFromContext())} />;
}

/**
 * Looks exactly like `DeleteGroupMenuItem`. The difference lies in the hook, which is meant for
 * groups that are destroyed or that we were kicked from.
 */
export function DeleteDestroyedOrKickedGroupMenuItem() {
  return <DeleteGroup action={useDeleteDestroyedOrKickedGroupCb(useConvoIdFromContext())} />;
}

/** Without a question: nobody can write there any more. */
export function DeleteDeprecatedLegacyGroupMenuItem() {
  const conversationId = useConvoIdFromContext();
  const isLegacyGroup = useIsLegacyGroup(conversationId);
  // No hook supplies the callback here, so the check for a legacy group has to be made on the
  // spot. Without it, the click would pass the id of any conversation to `deleteLegacyGroup`. For
  // all others the action is null.
  return <DeleteGroup action={isLegacyGroup ? () => deleteLegacyGroup(conversationId) : null} />;
}

/**
 * Gives the three ways to delete a group one look, so a change of label or icon reaches them all.
 * `action` may be null, and is passed on like that.
 */
function DeleteGroup({ action }: { action: (() => unknown) | null }) {
  return <ActionMenuItem label="groupDelete" iconType={TRASH2} isDangerAction action={action} />;
}

/**
 * Also red, although its target is the messages and not the contact, group or community.
 */
export function DeleteMessagesMenuItem() {
  const clear = useClearAllMessagesCb({ conversationId: useConvoIdFromContext() });
  return (
    <ActionMenuItem label="clearMessages" iconType="messageTrash" isDangerAction action={clear} />
  );
}
