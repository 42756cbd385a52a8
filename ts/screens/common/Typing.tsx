import { tr } from '../../localization/locale_tools';
import { ConversationTypeEnum } from '../../shared/conversation_records';
import styles from './times.module.css';

/** Shows that somebody is typing. */
export function TypingAnimation() {
  return (
    <span role="img" aria-label={tr('typingIndicators')} className={styles.typing}>
      <i />
      <i />
      <i />
    </span>
  );
}

interface TypingBubbleProps {
  conversationType: ConversationTypeEnum;
  isTyping?: boolean;
}

/** The typing animation below the messages. Only for chats with one person. */
export function TypingBubble({ conversationType, isTyping }: TypingBubbleProps) {
  if (conversationType !== ConversationTypeEnum.PRIVATE || !isTyping) return null;
  return (
    <div className={styles.typingBubble}>
      <TypingAnimation />
    </div>
  );
}
