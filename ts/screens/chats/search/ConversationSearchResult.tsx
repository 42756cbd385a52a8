/*
 * Draws a chat found by the search as a row with its avatar and name. `ResultRow` handles the
 * clicks and keys, while this component supplies what they do: open the chat or its context menu,
 * both with the same id.
 */
import { useHasUnread } from '../../../store/conversations/hooks';
import { openConversationWithMessages } from '../../../store/conversations/open_conversation';
import type { OpenConversationMenu } from '../../actions/conversation_menu/use_conversation_menu';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { ContactName } from '../../common/ContactName';
import { ResultRow } from './ResultRow';

interface ConversationSearchResultProps {
  conversationId: string;
  openMenu: OpenConversationMenu;
}

/**
 * `messageId: null` names no message to go to, unlike a found message, which opens its chat at
 * that message.
 */
export function ConversationSearchResult({
  conversationId,
  openMenu,
}: ConversationSearchResultProps) {
  const hasUnread = useHasUnread(conversationId);
  return (
    <ResultRow
      isUnread={hasUnread}
      onContextMenu={event => openMenu(event, conversationId)}
      onOpen={() =>
        openConversationWithMessages({ conversationKey: conversationId, messageId: null })
      }
    >
      <Avatar pubkey={conversationId} size={AvatarSize.S} />
      <ContactName pubkey={conversationId} contactNameContext="conversation-list-item-search" />
    </ResultRow>
  );
}
