import { tr } from '../../../../localization/locale_tools';
import { MessageDeletedType } from '../../../../shared/message_records';
import { useSelectedIsPublic } from '../../../../store/conversations/selected';
import { useAppSelector } from '../../../../store/hooks';
import {
  useMessageDirection,
  useMessageIsDeleted,
  useMessageText,
  useMessageType,
} from '../../../../store/messages/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { MessageBody } from '../../../common/message_text/MessageBody';
import { MetaSpacer } from '../bubble/MetaSpacer';
import styles from './content.module.css';
import { MessageBubble } from './MessageBubble';

/** What a message says, or why it says nothing. */
export function MessageText({ messageId }: { messageId: string }) {
  const mine = useMessageDirection(messageId) === 'outgoing';
  const isUnsupported = useMessageType(messageId) === 'unsupported-message';
  const isDeleted = useMessageIsDeleted(messageId);
  const text = useMessageText(messageId)?.trim();
  const isPublic = useSelectedIsPublic();
  const isSelecting = useAppSelector(state => state.conversations.selectedMessageIds.length > 0);
  if (isUnsupported) {
    return (
      <p className={styles.unsupported}>
        <LucideIcon unicode={LUCIDE_ICONS_UNICODE.CIRCLE_ALERT} iconSize="small" />
        {tr('messageUnsupported')}
        <MetaSpacer mine={mine} />
      </p>
    );
  }
  if (isDeleted) {
    const isGone = isDeleted === MessageDeletedType.deletedGlobally;
    return (
      <p className={styles.deleted}>
        <ZeltoIcon icon="block" size={16} />
        {tr(isGone ? 'deleteMessageDeletedGlobally' : 'deleteMessageDeletedLocally')}
        <MetaSpacer mine={mine} />
      </p>
    );
  }
  if (!text) return null;
  return (
    <div dir="auto" className={`module-message__text ${styles.text}`}>
      <MessageBubble text={text}>
        <MessageBody text={text} disableRichContent={isSelecting} isPublic={isPublic} />
        <MetaSpacer mine={mine} />
      </MessageBubble>
    </div>
  );
}
