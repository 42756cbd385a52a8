/*
 * Puts together the bubble of one message. `Bubble` reads the message from the store, leaves early
 * if `hasBubble` finds nothing to show, and hands the parts the message id rather than the message
 * itself. The detail view omits the tail, the chevron and the time.
 */
import { useMessagePropsByMessageId, useMessageSelected } from '../../../../store/messages/hooks';
import type { MessagePropsWithContext } from '../../../../store/messages/props';
import { useIsDetailMessageView } from '../../../common/contexts';
import { BubbleChevron, hoverMenuCss } from '../bubble/BubbleChevron';
import { BubbleMeta } from '../bubble/BubbleMeta';
import { BubbleTail } from '../bubble/BubbleTail';
import styles from './content.module.css';
import { MessageHighlighter } from './MessageHighlighter';
import { MessageLinkPreview } from './MessageLinkPreview';
import { MessageQuote } from './MessageQuote';
import { MessageText } from './MessageText';
import { useFlash } from './use_flash';

/**
 * The bubble of a message, with its quote, link preview and text. Returns null for a message without any of
 * these, such as a photo alone.
 */
export function Bubble({ messageId }: { messageId: string }) {
  const isDetailView = useIsDetailMessageView();
  const message = useMessagePropsByMessageId(messageId);
  const isSelected = useMessageSelected(messageId);
  const highlight = useFlash(messageId);
  if (!message || !hasBubble(message)) return null;
  const mine = message.propsForMessage.direction === 'outgoing';
  // Decides both the tip and the `first` style, so the two appear together.
  const hasTail = message.firstMessageOfSeries && !isDetailView;
  // Conditions that fail leave false or undefined in the list, which `filter(Boolean)` removes
  // before the join. An unselected message of our own in the middle of a series keeps four
  // entries: `zl-bubble`, `bubble`, `mine` and `hoverMenuCss`.
  const classNames = [
    'zl-bubble',
    styles.bubble,
    mine ? styles.mine : styles.theirs,
    hasTail && styles.first,
    isSelected && styles.selected,
    hoverMenuCss,
  ];
  return (
    <MessageHighlighter highlight={highlight} className={classNames.filter(Boolean).join(' ')}>
      {hasTail && <BubbleTail mine={mine} />}
      {!isDetailView && <BubbleChevron mine={mine} />}
      {message.propsForMessage.quote && <MessageQuote messageId={messageId} />}
      <MessageLinkPreview messageId={messageId} />
      <MessageText messageId={messageId} />
      {!isDetailView && <BubbleMeta messageId={messageId} />}
    </MessageHighlighter>
  );
}

/**
 * An unsupported message gets a bubble whatever else it holds, and so does a deleted one, even
 * without text. An empty `previews` list has length 0 and doesn't count, so a message with nothing
 * but attachments gives false.
 */
function hasBubble({ messageType, propsForMessage }: MessagePropsWithContext): boolean {
  const { previews, quote, text, isDeleted } = propsForMessage;
  return (
    messageType === 'unsupported-message' || Boolean(previews?.length || quote || text || isDeleted)
  );
}
