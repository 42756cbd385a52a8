import { Fragment } from 'react';
import { useAppSelector } from '../../../store/hooks';
import { getSortedMessagesTypesOfSelectedConversation } from '../../../store/messages/list';
import { ErrorBoundary } from '../../../ui/ErrorBoundary';
import { GenericReadableInteractableMessage } from './item/GenericReadableInteractableMessage';
import { MessageDateBreak } from './item/MessageDateBreak';
import styles from './timeline.module.css';
import { VessaLastSeenIndicator } from './VessaLastSeenIndicator';

export function VessaMessagesListInner() {
  const newestFirst = useAppSelector(getSortedMessagesTypesOfSelectedConversation);
  return (
    <div className={styles.column}>
      {newestFirst.toReversed().map(({ messageId, showDateBreak, showUnreadIndicator }) => (
        <Fragment key={messageId}>
          {showDateBreak !== undefined && (
            <MessageDateBreak timestamp={showDateBreak} messageId={messageId} />
          )}
          {showUnreadIndicator && <VessaLastSeenIndicator />}
          <ErrorBoundary name="message">
            <GenericReadableInteractableMessage messageId={messageId} />
          </ErrorBoundary>
        </Fragment>
      ))}
    </div>
  );
}
