/*
 * Chooses what stands in the text bubble of a message and draws it. The message comes from the
 * store by its id, and the first case that applies wins: unsupported type, deleted, blank, then
 * normal text. Each visible case ends with a `MetaSpacer`, which gets the side of the message from
 * `mine`.
 */
import { tr } from '../../../../localization/locale_tools';
import { MessageDeletedType } from '../../../../shared/message_records';
import { useIsMessageSelectionMode } from '../../../../store/conversations/selected';
import { useAppSelector } from '../../../../store/hooks';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { MessageBody } from '../../../common/message_text/MessageBody';
import { MetaSpacer } from '../bubble/BubbleMeta';
import styles from './content.module.css';
import { MessageBubble } from './MessageBubble';

/** The text of a message, or a notice that it was deleted or can't be displayed. */
export function MessageText({ messageId }: { messageId: string }) {
  const message = useMessagePropsByMessageId(messageId);
  const isSelecting = useIsMessageSelectionMode();
  // Both conditions are needed: the id tells which message was jumped to, and the flag whether it
  // is to be highlighted. Unlike in `useFlash`, the result turns false as soon as the flag is
  // reset.
  const isTarget = useAppSelector(
    ({ conversations }) =>
      conversations.shouldHighlightMessage && conversations.animateQuotedMessageId === messageId,
  );
  if (!message) return null;
  const { direction, isDeleted, isPublic, text = '' } = message.propsForMessage;
  const mine = direction === 'outgoing';
  // Tested before the deletion, so an unsupported message that is also deleted shows this notice.
  if (message.messageType === 'unsupported-message') {
    return (
      <div className={styles.unsupported}>
        <LucideIcon unicode={LUCIDE_ICONS_UNICODE.CIRCLE_ALERT} iconSize="small" />
        {tr('messageUnsupported')}
        <MetaSpacer mine={mine} />
      </div>
    );
  }
  if (isDeleted) {
    const isGone = isDeleted === MessageDeletedType.deletedGlobally;
    return (
      <div className={styles.deleted}>
        <ZeltoIcon icon="block" size={16} />
        {tr(isGone ? 'deleteMessageDeletedGlobally' : 'deleteMessageDeletedLocally')}
        <MetaSpacer mine={mine} />
      </div>
    );
  }
  // A text of blanks and line breaks alone becomes empty and draws nothing, as for a message that
  // has only files. Otherwise both the bubble and the body get the trimmed text, so " hi " is
  // shown as "hi".
  const trimmed = text.trim();
  if (!trimmed) return null;
  return (
    <div dir="auto" className={`module-message__text ${styles.text}`}>
      <MessageBubble text={trimmed} isTarget={isTarget}>
        <MessageBody text={trimmed} disableRichContent={isSelecting} isPublic={isPublic} />
        <MetaSpacer mine={mine} />
      </MessageBubble>
    </div>
  );
}
