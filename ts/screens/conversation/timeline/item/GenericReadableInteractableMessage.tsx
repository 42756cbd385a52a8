import { memo } from 'react';
import { useMessagePropsByMessageId, useMessageSelected } from '../../../../store/messages/hooks';
import { getMessageElementId, MESSAGE_CLASS } from '../message_elements';
import { GenericReadableMessage } from './GenericReadableMessage';
import styles from './item.module.css';
import { MessageStatus } from './Status';

/** One message in the list, which hears mouse and keys for it. It is drawn anew only when it has changed. */
export const GenericReadableInteractableMessage = memo(function GenericReadableInteractableMessage({
  messageId,
}: {
  messageId: string;
}) {
  const message = useMessagePropsByMessageId(messageId);
  const isSelected = useMessageSelected(messageId);
  if (!message) return null;
  const { isControlMessage, firstMessageOfSeries, propsForMessage } = message;
  const classNames = [
    MESSAGE_CLASS,
    styles.item,
    isControlMessage ? styles.control : styles[propsForMessage.direction],
    isSelected && 'message-selected',
  ];
  return (
    <>
      {firstMessageOfSeries && <div className={styles.gap} />}
      {/* biome-ignore lint/a11y/useSemanticElements: it holds buttons and links of its own */}
      <div
        id={getMessageElementId(messageId)}
        role="button"
        tabIndex={0}
        className={classNames.filter(Boolean).join(' ')}
      >
        <GenericReadableMessage messageId={messageId} />
        <MessageStatus messageId={messageId} />
      </div>
    </>
  );
});
