/** Menu rows for the admins of a community: actions on the sender of a message. */
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { useMessageAuthor, useMessageSenderIsAdmin } from '../../../../store/messages/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { ActionMenuItem } from '../../../actions/ActionMenuItem';
import {
  useAddSenderAsCommunityAdmin,
  useBanUserCb,
  useRemoveSenderFromCommunityAdmin,
  useUnbanUserCb,
} from '../../../actions/communities/moderation';
import type { MenuRowProps } from './rows';

/**
 * The callback comes from the open conversation and the author of the message, both read anew at
 * each render. The row itself therefore needs nothing but `messageId`.
 */
export function BanUserMenuItem({ messageId }: MenuRowProps) {
  const ban = useBanUserCb(useSelectedConversationKey(), useMessageAuthor(messageId));
  return (
    <ActionMenuItem
      label="banUser"
      action={ban}
      iconType={LUCIDE_ICONS_UNICODE.USER_ROUND_X}
      isDangerAction
    />
  );
}

export function UnbanUserMenuItem({ messageId }: MenuRowProps) {
  const unban = useUnbanUserCb(useSelectedConversationKey(), useMessageAuthor(messageId));
  return (
    <ActionMenuItem
      label="banUnbanUser"
      action={unban}
      iconType={LUCIDE_ICONS_UNICODE.USER_ROUND_CHECK}
      isDangerAction
    />
  );
}

export function RemoveAdminMenuItem({ messageId }: MenuRowProps) {
  const sender = useSender(messageId);
  // This hook runs for senders who are not admins too, because hooks must be called in the same
  // order on each render. The choice is made afterwards, in `action`.
  const remove = useRemoveSenderFromCommunityAdmin(sender);
  return (
    <ActionMenuItem
      label="adminRemoveAsAdmin"
      action={sender.isAdmin ? remove : null}
      iconType="deleteModerator"
      isDangerAction
    />
  );
}

export function PromoteToAdminMenuItem({ messageId }: MenuRowProps) {
  // The mirror image of RemoveAdminMenuItem: the same test with its branches swapped, so for one
  // sender exactly one of the two rows is handed null.
  const sender = useSender(messageId);
  const promote = useAddSenderAsCommunityAdmin(sender);
  return (
    <ActionMenuItem
      label="adminPromoteToAdmin"
      action={sender.isAdmin ? null : promote}
      iconType="addModerator"
      isDangerAction
    />
  );
}

/**
 * Calls hooks, so it must itself be called like one: at the top level of a component and without a
 * condition. The object serves twice, as the argument of the hooks that build the callbacks and as
 * the source of `isAdmin`.
 */
function useSender(messageId: string) {
  return {
    conversationId: useSelectedConversationKey(),
    senderId: useMessageAuthor(messageId),
    isAdmin: useMessageSenderIsAdmin(messageId),
  };
}
