/*
 * Builds the context menu of a conversation from a list of action names. The conversation comes
 * from the React context and not from the props, so one menu can serve many rows. `Entries` picks
 * the list that fits the conversation and the place, and each `Entry` asks `useConversationAction`
 * whether its action is offered and draws nothing if it isn't. The notifications are the
 * exception, as they need a submenu.
 */
import { memo } from 'react';
import { tr, tStrippedWithObj } from '../../../localization/locale_tools';
import { useIsLegacyGroup } from '../../../store/conversations/group_hooks';
import { Menu, VessaContextMenuContainer } from '../../../ui/menus/Menu';
import { MenuItem } from '../../../ui/menus/MenuItem';
import { useConvoIdFromContext } from '../../common/contexts';
import { type ConversationActionName, useConversationAction } from '../conversation_actions';
import { NotificationForConvoMenuItem } from './NotificationForConvoMenuItem';

/**
 * The order here is the order on screen. Actions that exclude each other can both be listed, since
 * those not offered leave no gap.
 */
const ENTRIES: ConversationActionName[] = [
  'pin',
  'acceptRequest',
  'copyCommunityUrl',
  'copyAccountId',
  'notifications',
  'markRead',
  'markUnread',
  'changeNickname',
  'showUserDetails',
  'hideNoteToSelf',
  'showNoteToSelf',
  'inviteToCommunity',
  'blockOrUnblock',
  'declineRequest',
  'declineRequestAndBlock',
  'deletePrivateConversation',
  'deleteContact',
  'leaveCommunity',
  'leaveGroup',
  'deleteGroupForEverybody',
  'deleteDestroyedOrKickedGroup',
  'banUser',
  'unbanUser',
  'clearMessages',
];

/** The entries of the menu for search results, which is shorter than that of the chat list. */
const SEARCH_ENTRIES: ConversationActionName[] = [
  'pin',
  'copyCommunityUrl',
  'copyAccountId',
  'showNoteToSelf',
  'blockOrUnblock',
  'deleteDestroyedOrKickedGroup',
  'leaveGroup',
  'deletePrivateConversation',
  'leaveCommunity',
  'deleteGroupForEverybody',
  'clearMessages',
];

/**
 * Used in the chat list and in search results alike, because `Entries` checks for a legacy group
 * first.
 */
const LEGACY_GROUP_ENTRIES: ConversationActionName[] = ['pin', 'deleteLegacyGroup'];

interface ConversationMenuProps {
  triggerId: string;
  isForSearch: boolean;
}

/** The context menu of a conversation in a list. `ContextConversationProvider` says which conversation. */
export const MemoConversationListItemContextMenu = memo(
  function MemoConversationListItemContextMenu({ triggerId, isForSearch }: ConversationMenuProps) {
    return (
      <VessaContextMenuContainer>
        <Menu id={triggerId}>
          <Entries isForSearch={isForSearch} />
        </Menu>
      </VessaContextMenuContainer>
    );
  },
);

function Entries({ isForSearch }: Pick<ConversationMenuProps, 'isForSearch'>) {
  const conversationId = useConvoIdFromContext();
  const isLegacyGroup = useIsLegacyGroup(conversationId);
  const entries = isForSearch ? SEARCH_ENTRIES : ENTRIES;
  // The key ties each component to one action. If the list changes while the menu is mounted,
  // `pin` keeps its component and the others are replaced, so no component ever switches to the
  // hooks of another action.
  return (isLegacyGroup ? LEGACY_GROUP_ENTRIES : entries).map(name =>
    name === 'notifications' ? (
      <NotificationForConvoMenuItem key={name} />
    ) : (
      <Entry key={name} name={name} conversationId={conversationId} />
    ),
  );
}

/**
 * A component of its own for each action, because calling the hooks in the loop of `Entries` would
 * change their number with the length of the list.
 */
function Entry({ name, conversationId }: { name: ConversationActionName; conversationId: string }) {
  const action = useConversationAction(name, conversationId);
  const { run, menuToken } = action;
  if (!run) return null;
  return (
    <MenuItem
      iconType={action.icon}
      isDangerAction={action.isDanger}
      dataTestId={action.menuTestId}
      onClick={() => void run()}
    >
      {menuToken ? tr(menuToken) : tStrippedWithObj(action.text)}
    </MenuItem>
  );
}
