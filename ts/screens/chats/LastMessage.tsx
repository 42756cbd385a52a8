/*
 * Chooses what the second line of a chat's row says. Typing comes first, then a chat that is being
 * left, then the last message with its ticks, icon and text. previewOf turns the stored text into
 * a kind and a readable text, and the kind decides about the icon and the ticks.
 */
import { tr } from '../../localization/locale_tools';
import type { LastMessageSummary } from '../../shared/conversation_records';
import {
  useIsMe,
  useIsPrivate,
  useIsTyping,
  useLastMessage,
} from '../../store/conversations/hooks';
import type { ProductIconName } from '../../ui/icons/product_icons';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { type PreviewKind, previewOf } from '../common/chat_texts';
import { TICKS } from '../common/ticks';
import styles from './chat_row.module.css';

/**
 * Kinds without an entry, such as plain text, get no icon.
 */
const ICONS: Partial<Record<PreviewKind, ProductIconName>> = {
  photo: 'photoCamera',
  video: 'videocam',
  voice: 'mic',
  file: 'description',
  call: 'call',
  missedCall: 'callMissed',
  deleted: 'block',
};

/** The second line of a chat's row: the last message, or that somebody is typing. */
export function LastMessage({ conversationId }: { conversationId: string }) {
  const isTyping = useIsTyping(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  const isMe = useIsMe(conversationId);
  // Stands in when the preview has no text. Only a private chat with somebody else invites the
  // user to say hi; groups and Note to Self get the neutral words.
  const nothingYet = isPrivate && !isMe ? 'Say hi 👋' : 'No messages yet';
  const lastMessage = useLastMessage(conversationId);
  const { kind, text } = previewOf(lastMessage?.text);
  if (isTyping) return <Typing />;
  if (isBeingLeft(lastMessage)) return <span className={styles.preview}>{tr('leaving')}</span>;
  // Calls show their own icon and no delivery ticks.
  const status = kind === 'call' || kind === 'missedCall' ? undefined : lastMessage?.status;
  const icon = ICONS[kind];
  return (
    <span className={styles.preview} data-kind={kind}>
      {status && (
        <span className={styles.ticks} data-status={status}>
          <ZeltoIcon {...TICKS[status]} />
        </span>
      )}
      {icon && <ZeltoIcon icon={icon} size={16} />}
      <span dir="auto">{text || nothingYet}</span>
    </span>
  );
}

function isBeingLeft(lastMessage: LastMessageSummary | null): boolean {
  const status = lastMessage?.interactionStatus;
  return status === 'start' || status === 'loading';
}

function Typing() {
  return (
    <span className={styles.typing}>
      typing
      <i />
      <i />
      <i />
    </span>
  );
}
