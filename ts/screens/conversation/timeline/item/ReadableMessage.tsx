/*
 * Draws a message without the label, focus, reactions and status line that the interactable
 * variant adds. It keeps the same element id and class, so the helpers that look for messages in
 * the page can find it as well.
 */
import { memo } from 'react';
import { useAppSelector } from '../../../../store/hooks';
import { getLoadedMessage } from '../../../../store/messages/list';
import { MessageContentWithStatuses } from '../content/MessageContentWithStatuses';
import { getMessageElementId, MESSAGE_CLASS } from '../message_elements';
import styles from './item.module.css';

/** One message in its place. It is drawn anew only when it has changed itself. */
export const ReadableMessage = memo(function ReadableMessage({ messageId }: { messageId: string }) {
  // Selects just the direction, so that other changes to the message don't render this wrapper
  // again. It is undefined if the message isn't loaded, and then nothing is drawn.
  const direction = useAppSelector(
    state => getLoadedMessage(state, messageId)?.propsForMessage.direction,
  );
  if (!direction) return null;
  return (
    <div
      id={getMessageElementId(messageId)}
      className={`${MESSAGE_CLASS} ${styles.item} ${styles[direction]}`}
    >
      <MessageContentWithStatuses messageId={messageId} />
    </div>
  );
});
