import type { RefObject } from 'react';
import { getSelectedConversation } from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import { messageContainerDomID } from './message_elements';
import { usePlace } from './place';
import styles from './timeline.module.css';
import { VessaMessagesListInner } from './VessaMessagesListInner';

interface VessaMessagesListContainerProps {
  /** Gets the element that scrolls. It stays the same from chat to chat. */
  messageContainerRef: RefObject<HTMLDivElement | null>;
}

/** The messages of the open conversation. */
export function VessaMessagesListContainer(props: VessaMessagesListContainerProps) {
  const isOpen = useAppSelector(state => Boolean(getSelectedConversation(state)));
  return isOpen && <VessaMessagesList {...props} />;
}

function VessaMessagesList({ messageContainerRef }: VessaMessagesListContainerProps) {
  usePlace(messageContainerRef);
  return (
    <div className={styles.frame}>
      <div
        ref={messageContainerRef}
        id={messageContainerDomID}
        className={`messages-container ${styles.container}`}
      >
        <div className={styles.content}>
          <VessaMessagesListInner />
        </div>
      </div>
    </div>
  );
}
