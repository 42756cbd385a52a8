/*
 * Draws a compact row for a chat: avatar, name, unread marks, time and last message. The parts of
 * the row read what they need from the store by the chat's id, so the props carry no message data.
 * The props from useChatRow make the whole row react to the user, and the "@" inside it has to
 * keep its own press away from them. In search results only the avatar and the name are left.
 */
import { type CSSProperties, type MouseEvent, memo } from 'react';
import { Data } from '../../data/data';
import {
  useActiveAt,
  useHasUnread,
  useIsForcedUnreadWithoutUnreadMsg,
  useIsPublic,
  useIsTyping,
  useLastMessage,
  useMentionedUs,
  useUnreadCount,
} from '../../store/conversations/hooks';
import {
  openConversationToSpecificMessage,
  openConversationWithMessages,
} from '../../store/conversations/open_conversation';
import { MailWithUnreadIcon } from '../../ui/icons/MailWithUnreadIcon';
import { CONVERSATION } from '../../util/constants';
import { log } from '../../util/logger';
import type { OpenConversationMenu } from '../actions/conversation_menu/use_conversation_menu';
import { useShowUserDetailsCbFromConversation } from '../actions/user_details';
import { Avatar } from '../common/avatar/Avatar';
import { AvatarSize } from '../common/avatar/avatar_size';
import { ContactName } from '../common/ContactName';
import { MessageBody } from '../common/message_text/MessageBody';
import { Timestamp } from '../common/Timestamp';
import { TypingAnimation } from '../common/Typing';
import styles from './conversation_list_item.module.css';
import { useChatRow } from './use_chat_row';

export const CONVERSATION_ROW_HEIGHT = 60;

interface ConversationListItemProps {
  conversationId: string;
  /** The row's position in the list. */
  style?: CSSProperties;
  onContextMenu: OpenConversationMenu;
  /** Set in search results, which show only the name of a chat. */
  isFound?: boolean;
}

/** A chat's row in the message requests and the search results. */
export const ConversationListItem = memo(function ConversationListItem({
  conversationId,
  style,
  onContextMenu,
  isFound = false,
}: ConversationListItemProps) {
  // Set in search results too, although the count and the "@" are missing there.
  const hasUnread = useHasUnread(conversationId);
  const showDetails = useShowUserDetailsCbFromConversation(conversationId);
  const row = useChatRow(conversationId, onContextMenu);
  return (
    <div {...row} className={styles.row} style={style} data-unread={hasUnread}>
      <Avatar
        pubkey={conversationId}
        size={AvatarSize.S}
        onAvatarClick={showDetails ?? undefined}
      />
      <div className={styles.texts}>
        <div className={styles.header}>
          <ContactName
            pubkey={conversationId}
            contactNameContext={
              isFound ? 'conversation-list-item-search' : 'conversation-list-item'
            }
          />
          {!isFound && <PageEvents conversationId={conversationId} />}
        </div>
        {!isFound && <MessageItem conversationId={conversationId} />}
      </div>
    </div>
  );
});

/** Shows the unread count and the time of the last activity. */
function PageEvents({ conversationId }: { conversationId: string }) {
  const count = useUnreadCount(conversationId);
  const isMarkedUnread = useIsForcedUnreadWithoutUnreadMsg(conversationId);
  const mentionedUs = useMentionedUs(conversationId);
  // A count equal to the limit still appears as a number. From one more on, the pill shows the
  // limit with a plus sign, which keeps it narrow.
  const most = CONVERSATION.MAX_CONVO_UNREAD_COUNT;
  const countText = count > most ? `${most}+` : count;
  // A chat that was marked unread without having an unread message gets an icon, because there is
  // no number to show. The icon and the pill exclude each other, but the "@" can stand beside
  // either of them.
  return (
    <>
      {isMarkedUnread && <MailWithUnreadIcon iconSize="small" />}
      {!isMarkedUnread && count > 0 && <span className={styles.pill}>{countText}</span>}
      {mentionedUs && <AtSymbol conversationId={conversationId} />}
      <span className={styles.time}>
        <Timestamp timestamp={useActiveAt(conversationId)} />
      </span>
    </>
  );
}

/** The "@" beside a chat. A click opens the chat at the oldest unread message that mentions us. */
function AtSymbol({ conversationId }: { conversationId: string }) {
  const press = (event: MouseEvent) => {
    // Don't let the row handle this click as well. It would open the chat, but not at the mention.
    event.stopPropagation();
    // Without this, pressing the mouse button would also move the focus to the "@".
    event.preventDefault();
    // Only the main button opens the mention. Presses of the other buttons end here as well,
    // because the event was stopped before this check.
    if (event.button === 0) void openMention(conversationId);
  };
  return (
    <button
      type="button"
      tabIndex={-1}
      className={styles.pill}
      title="Open to latest mention"
      onMouseDown={press}
    >
      @
    </button>
  );
}

/**
 * The second line of the row. While somebody is typing, the animation replaces the last message,
 * and a chat without a text gets no second line at all.
 */
function MessageItem({ conversationId }: { conversationId: string }) {
  const text = useLastMessage(conversationId)?.text;
  const isPublic = useIsPublic(conversationId);
  // This hook has to stay above the first return that depends on data, so that each render calls
  // the same hooks in the same order.
  if (useIsTyping(conversationId)) return <TypingAnimation />;
  if (!text) return null;
  return (
    <div dir="auto" className={styles.message}>
      <MessageBody text={text} disableJumbomoji disableRichContent isPublic={isPublic} />
    </div>
  );
}

/**
 * Looks up the mention at the moment of the press, because the row only knows that there is one,
 * not which message it is in.
 */
async function openMention(conversationKey: string): Promise<void> {
  const messageIdToNavigateTo = await Data.getFirstUnreadMessageWithMention(conversationKey);
  // The lookup can come back empty even though the row shows an "@". Then the chat opens in the
  // usual way, so that the press still has an effect.
  if (!messageIdToNavigateTo) {
    log.info('cannot open to latest mention as no unread mention are found');
    await openConversationWithMessages(conversationKey);
    return;
  }
  await openConversationToSpecificMessage({
    conversationKey,
    messageIdToNavigateTo,
    shouldHighlightMessage: true,
  });
}
