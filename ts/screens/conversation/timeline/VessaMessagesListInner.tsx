import { Fragment, useState } from 'react';
import { useStore } from 'react-redux';
import { useIsMessageSelectionMode } from '../../../store/conversations/selected';
import type { MessageMarks } from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { ErrorBoundary } from '../../../ui/ErrorBoundary';
import { MessageMenuOpenerContext } from './bubble/menu_opener';
import { GenericReadableInteractableMessage } from './item/GenericReadableInteractableMessage';
import { buildItemEvents } from './item/item_events';
import { MessageDateBreak } from './item/MessageDateBreak';
import styles from './timeline.module.css';
import { VessaLastSeenIndicator } from './VessaLastSeenIndicator';

export function VessaMessagesListInner({ newestFirst }: { newestFirst: MessageMarks[] }) {
  const store = useStore() as InboxStore;
  const isSelecting = useIsMessageSelectionMode();
  const [events] = useState(() => buildItemEvents(store));
  return (
    <MessageMenuOpenerContext value={events.openMenuAtChevron}>
      <div className={isSelecting ? styles.selecting : styles.column} {...events.list}>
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
    </MessageMenuOpenerContext>
  );
}
