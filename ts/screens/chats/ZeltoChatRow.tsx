/*
 * Draws a chat's row in the main list: avatar with a mood, title with the kind of chat, time, last
 * message and marks. The row itself works out the title, the spoken label and whether the chat
 * counts as unread; the smaller parts subscribe to the store by the chat's id. So a change to the
 * mute setting, for example, reaches Marks without new props for the row. The unread state is
 * passed down to Marks, so that the row's style and its badge agree.
 */
import isEqual from 'lodash/isEqual.js';
import { type CSSProperties, memo } from 'react';
import { tr } from '../../localization/locale_tools';
import {
  useActiveAt,
  useConversationUsernameWithFallback,
  useIsForcedUnreadWithoutUnreadMsg,
  useIsMe,
  useIsPinned,
  useIsPrivate,
  useIsPublic,
  useLastMessage,
  useNotificationSetting,
  useUnreadCount,
} from '../../store/conversations/hooks';
import { vibeOf } from '../../ui/feelings/lexicon/vibe';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { DererEvedu } from '../../ui/kit/Crown';
import type { OpenConversationMenu } from '../actions/conversation_menu/use_conversation_menu';
import { useShowUserDetailsCbFromConversation } from '../actions/user_details';
import { Avatar } from '../common/avatar/Avatar';
import { listTime, previewOf } from '../common/chat_texts';
import { useClock } from '../common/hooks/use_clock';
import { useIsElite } from '../common/hooks/use_zeltoline';
import { OwnMark } from '../common/OwnMark';
import styles from './chat_row.module.css';
import { LastMessage } from './LastMessage';
import { useChatRow } from './use_chat_row';

export const CHAT_ROW_HEIGHT = 76;
const MOST_UNREAD = 999;

interface ZeltoChatRowProps {
  conversationId: string;
  /** The row's position in the list. */
  style: CSSProperties;
  onContextMenu: OpenConversationMenu;
}

/**
 * Compares the props in depth, so a new style object with the same position doesn't draw the row
 * again. Functions are equal only if they are identical, so a new onContextMenu does.
 */
export const ZeltoChatRow = memo(function ZeltoChatRow({
  conversationId,
  style,
  onContextMenu,
}: ZeltoChatRowProps) {
  const isMe = useIsMe(conversationId);
  const name = useConversationUsernameWithFallback(true, conversationId);
  // The title is what the eye sees, and the label is what names the row for assistive technology.
  // A contact may also be called "Note to Self", so our own row adds the word for "you" to its
  // label.
  const title = isMe ? 'Note to Self' : name;
  const label = isMe ? `${title}, ${tr('you')}` : name;
  const unreadCount = useUnreadCount(conversationId);
  const isMarkedUnread = useIsForcedUnreadWithoutUnreadMsg(conversationId);
  // A chat can be unread without a count, when the user has marked it so.
  const isUnread = unreadCount > 0 || isMarkedUnread;
  const showDetails = useShowUserDetailsCbFromConversation(conversationId);
  // With three unread messages, the label of Bisi's row is "Bisi, 3 unread". Without a count it is
  // just the name, even if the chat is marked unread, because the badge then has a label of its
  // own.
  const row = useChatRow(
    conversationId,
    onContextMenu,
    unreadCount > 0 ? `${label}, ${unreadCount} unread` : label,
  );
  // The mood is left out on the row that useChatRow reports as the current one.
  return (
    <div {...row} className={styles.row} style={style} data-unread={isUnread}>
      <div className={styles.face}>
        <Avatar
          pubkey={conversationId}
          size={52}
          forcedName={isMe ? title : undefined}
          onAvatarClick={showDetails ?? undefined}
        />
        {!row['aria-current'] && <Mood conversationId={conversationId} />}
      </div>
      <div className={styles.text}>
        <div className={styles.line}>
          <span dir="auto" className={styles.title}>
            {title}
          </span>
          <KindOfChat conversationId={conversationId} />
          <LastActivity conversationId={conversationId} />
        </div>
        <div className={styles.line}>
          <LastMessage conversationId={conversationId} />
          <Marks conversationId={conversationId} isUnread={isUnread} />
        </div>
      </div>
    </div>
  );
}, isEqual);

/** An emoji for the mood of the last message. */
function Mood({ conversationId }: { conversationId: string }) {
  const { kind, text } = previewOf(useLastMessage(conversationId)?.text);
  // Only plain text has a mood. For calls, photos and other kinds the value is false, and nothing
  // is drawn. The emoji is also the key below, so a different emoji gets a new element.
  const emoji = kind === 'text' && vibeOf(text);
  if (!emoji) return null;
  return (
    <span key={emoji} aria-hidden className={styles.mood}>
      {emoji}
    </span>
  );
}

/**
 * Shows at most one mark beside the title. Note to Self is checked first, then the elite crown,
 * then the channel icon; a group that isn't public gets none.
 */
function KindOfChat({ conversationId }: { conversationId: string }) {
  const isPrivate = useIsPrivate(conversationId);
  const isMe = useIsMe(conversationId);
  // Hooks can't be skipped, so for groups and for ourselves it is called with undefined instead of
  // an id.
  const isElite = useIsElite(isPrivate && !isMe ? conversationId : undefined);
  const isPublic = useIsPublic(conversationId);
  if (isMe) return <OwnMark />;
  if (isElite) return <DererEvedu size={17} />;
  return isPublic && <Mark icon="campaign" title="Channel" />;
}

function LastActivity({ conversationId }: { conversationId: string }) {
  const activeAt = useActiveAt(conversationId);
  // The text depends on the present time as well as on the chat, so it is computed from the
  // clock's time instead of once.
  const time = useClock(now => listTime(activeAt, now));
  return <span className={styles.time}>{time}</span>;
}

function Marks({ conversationId, isUnread }: { conversationId: string; isUnread: boolean }) {
  // Only the setting "disabled" counts as muted. Any other setting leaves the badge and the icons
  // as they are.
  const isMuted = useNotificationSetting(conversationId) === 'disabled';
  const isPinned = useIsPinned(conversationId);
  const count = useUnreadCount(conversationId);
  // 999 appears as "999", and 1000 as "999+". A count of 0 gives an empty text: if the badge is
  // shown then, the user has marked the chat unread, and it needs the spoken label below. From
  // 1000 on the text stays the same, so further messages don't restart the animation.
  const unreadText = count > MOST_UNREAD ? `${MOST_UNREAD}+` : count || '';
  return (
    <>
      {isMuted && <Mark icon="notificationsOff" title="Muted" />}
      {isPinned && !isUnread && <Mark icon="pushPin" title="Pinned" />}
      {isUnread && (
        <span
          // A new React key restarts the badge's animation when the unread count changes.
          key={unreadText}
          dir="ltr"
          className={styles.unread}
          data-muted={isMuted}
          {...(!unreadText && { role: 'img', 'aria-label': 'Marked unread' })}
        >
          {unreadText}
        </span>
      )}
    </>
  );
}

function Mark({
  icon,
  title,
}: {
  icon: 'campaign' | 'notificationsOff' | 'pushPin';
  title: string;
}) {
  return (
    <span title={title} className={styles.mark}>
      <ZeltoIcon icon={icon} size={16} />
    </span>
  );
}
