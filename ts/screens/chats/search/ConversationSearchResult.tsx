import { useHasUnread } from '../../../store/conversations/hooks';
import { openConversationWithMessages } from '../../../store/conversations/open_conversation';
import { Avatar } from '../../common/avatar/Avatar';
import { AvatarSize } from '../../common/avatar/avatar_size';
import { ContactName } from '../../common/ContactName';
import { ResultRow } from './ResultRow';

export function ConversationSearchResult({ conversationId }: { conversationId: string }) {
  const hasUnread = useHasUnread(conversationId);
  return (
    <ResultRow
      isUnread={hasUnread}
      onOpen={() =>
        openConversationWithMessages({ conversationKey: conversationId, messageId: null })
      }
    >
      <Avatar pubkey={conversationId} size={AvatarSize.S} />
      <ContactName pubkey={conversationId} contactNameContext="conversation-list-item-search" />
    </ResultRow>
  );
}
