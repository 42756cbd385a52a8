/*
 * Draws the loaded messages with the oldest at the top, and puts day labels and the unread line
 * between them. Each row gets only a message id. One set of event handlers serves the whole list:
 * some are spread on the surrounding element, and the chevrons in the bubbles reach the one that
 * opens a menu through a context.
 */
import { Fragment, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { tr } from '../../../localization/locale_tools';
import {
  useIsMessageSelectionMode,
  useSelectedIsBlocked,
} from '../../../store/conversations/selected';
import type { MessageMarks } from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { ErrorBoundary } from '../../../ui/ErrorBoundary';
import { dayLabel } from '../../common/chat_texts';
import { useClock } from '../../common/hooks/use_clock';
import { useFocusChange } from '../../common/hooks/use_focus_change';
import { MessageMenuOpenerContext } from './bubble/menu_opener';
import { GenericReadableInteractableMessage } from './item/GenericReadableInteractableMessage';
import { buildItemEvents } from './item/item_events';
import styles from './timeline.module.css';

/**
 * Expects the newest message first: [c, b, a] is drawn as a, b, c. `toReversed` makes a copy, so
 * the caller's array keeps its order. `showDateBreak` is compared with undefined because it is a
 * timestamp, and 0 is a valid one.
 */
export function VessaMessagesListInner({ newestFirst }: { newestFirst: MessageMarks[] }) {
  const store = useStore() as InboxStore;
  const isSelecting = useIsMessageSelectionMode();
  // Without menus the context holds null, and `BubbleChevron` then draws nothing. The hook stands
  // first in the condition, since behind `!isSelecting` it would be skipped in some renders, which
  // React forbids.
  const hasMenus = !useSelectedIsBlocked() && !isSelecting;
  // Built in a state initializer, so the handlers stay the same objects from one render to the
  // next.
  const [events] = useState(() => buildItemEvents(store));
  const list = useRef<HTMLDivElement>(null);
  useFocusChange(list, events.changeFocus);
  return (
    <MessageMenuOpenerContext value={hasMenus ? events.openMenuAtChevron : null}>
      <div ref={list} className={isSelecting ? styles.selecting : styles.column} {...events.list}>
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

/**
 * The date above the first message of a day. Sticks to the top edge while messages of that day are in view.
 */
function MessageDateBreak({ timestamp, messageId }: { timestamp: number; messageId: string }) {
  // The label depends on the current time as well as on the timestamp, so it is derived from the
  // clock and can change while the chat stays open.
  const day = useClock(now => dayLabel(timestamp, now));
  return (
    <div id={`date-break-${messageId}`} className={styles.dateBreak}>
      <span className={styles.day}>{day}</span>
    </div>
  );
}

/** The line above the first message that was unread when the conversation was opened. */
function VessaLastSeenIndicator() {
  // The id is fixed, so the document may contain only one such line at a time.
  return (
    <div id="unread-indicator" className={styles.unread}>
      <span>{tr('messageUnread')}</span>
    </div>
  );
}
