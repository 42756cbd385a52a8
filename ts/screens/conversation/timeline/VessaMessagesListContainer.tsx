import { type RefObject, useDeferredValue, useEffect, useMemo } from 'react';
import { useUnreadCount } from '../../../store/conversations/hooks';
import type { ReduxConversationType } from '../../../store/conversations/lookup';
import {
  getSelectedConversation,
  useSelectedConversationKey,
} from '../../../store/conversations/selected';
import { quotedMessageToAnimate } from '../../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import {
  getSortedMessagesTypesOfSelectedConversation,
  type MessageMarks,
} from '../../../store/messages/list';
import { VessaUnreadCount } from '../../../ui/icons/count_badges';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { closeContextMenus } from '../../../ui/menus/context_menus';
import { DURATION } from '../../../util/constants';
import { useTimeZone } from '../../common/hooks/use_clock';
import { TypingBubble } from '../../common/Typing';
import { useEndOfOpening } from '../feelings/use_arrival';
import { deselectText } from './deselect_text';
import { VessaMessageInteractables } from './floating/VessaMessageInteractables';
import { useTimelineKeys } from './keys';
import { findMessageElement, messageContainerDomID } from './message_elements';
import { usePlace } from './place';
import styles from './timeline.module.css';
import { VessaMessagesListInner } from './VessaMessagesListInner';

interface VessaMessagesListContainerProps {
  /** Refers to the element that scrolls. Switching chats doesn't replace it. */
  messageContainerRef: RefObject<HTMLDivElement | null>;
  scrollToNow: () => void;
}

export function VessaMessagesListContainer(props: VessaMessagesListContainerProps) {
  const conversation = useAppSelector(getSelectedConversation);
  return conversation && <VessaMessagesList {...props} conversation={conversation} />;
}

function VessaMessagesList({
  conversation,
  messageContainerRef,
  scrollToNow,
}: VessaMessagesListContainerProps & { conversation: ReduxConversationType }) {
  const newestFirst = useDrawnMessages();
  usePlace(messageContainerRef, newestFirst);
  useTimelineKeys(messageContainerRef);
  useEndOfFlash();
  useFocusOnTarget();
  useEndOfOpening();
  return (
    <div className={styles.frame}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the handlers only close menus and deselect text */}
      <div
        ref={messageContainerRef}
        id={messageContainerDomID}
        className={`messages-container ${styles.container}`}
        // Don't use `onScroll`: incoming messages scroll the list too, and must not close an open menu.
        onWheel={closeContextMenus}
        onMouseDown={closeContextMenus}
        // The buttons that open a message's menu keep `onMouseDown` from being called here.
        onMouseDownCapture={deselectText}
      >
        <div className={styles.content}>
          <VessaMessagesListInner newestFirst={newestFirst} />
          <div className={styles.typing}>
            <TypingBubble conversationType={conversation.type} isTyping={conversation.isTyping} />
          </div>
          <VessaScrollButton onClickScrollBottom={scrollToNow} />
        </div>
      </div>
      <VessaMessageInteractables />
    </div>
  );
}

/**
 * Returns the messages to draw. A newly opened chat and the line "Unread messages" are drawn at once. Later
 * changes are deferred, so that scrolling stays smooth.
 */
function useDrawnMessages(): MessageMarks[] {
  const timeZone = useTimeZone();
  const newestFirst = useAppSelector(state =>
    getSortedMessagesTypesOfSelectedConversation(state, timeZone),
  );
  const openings = useAppSelector(state => state.conversations.openings);
  const firstUnread = useAppSelector(state => state.conversations.firstUnreadMessageId);
  const loaded = useMemo(
    () => ({ newestFirst, openings, firstUnread }),
    [newestFirst, openings, firstUnread],
  );
  const drawn = useDeferredValue(loaded);
  const isSame = drawn.openings === openings && drawn.firstUnread === firstUnread;
  return isSame ? drawn.newestFirst : newestFirst;
}

/** When the user has jumped to a message, ends its highlight after a second. */
function useEndOfFlash(): void {
  const dispatch = useAppDispatch();
  const target = useAppSelector(state => state.conversations.animateQuotedMessageId);
  const openings = useAppSelector(state => state.conversations.openings);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a second jump to the same message restarts the timer
  useEffect(() => {
    if (!target) return;
    const timer = setTimeout(() => dispatch(quotedMessageToAnimate(undefined)), DURATION.SECONDS);
    return () => clearTimeout(timer);
  }, [dispatch, target, openings]);
}

/** Focuses the message to which the user has jumped with the keyboard, so that screen readers read it. */
function useFocusOnTarget(): void {
  const target = useAppSelector(
    ({ conversations }) => conversations.shouldFocusMessage && conversations.animateQuotedMessageId,
  );
  const openings = useAppSelector(state => state.conversations.openings);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a second jump to the same message focuses it again
  useEffect(() => {
    if (!target) return;
    // The text field of a chat that opens at the same time takes the focus first.
    const timer = setTimeout(() => findMessageElement(target)?.focus({ preventScroll: true }));
    return () => clearTimeout(timer);
  }, [target, openings]);
}

/** The button that scrolls to the newest message. Shown only while that message is out of view. */
function VessaScrollButton({ onClickScrollBottom }: { onClickScrollBottom: () => void }) {
  const isShown = useAppSelector(state => state.conversations.showScrollButton);
  const unreadCount = useUnreadCount(useSelectedConversationKey());
  if (!isShown) return null;
  return (
    <div className={styles.scrollButton}>
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.CHEVRON_DOWN}
        iconSize="large"
        backgroundColor="var(--message-bubble-incoming-background-color)"
        padding="var(--margins-xs)"
        ariaLabel="Scroll to the newest message"
        dataTestId="scroll-to-bottom-button"
        onClick={onClickScrollBottom}
      >
        <VessaUnreadCount count={unreadCount} />
      </VessaLucideIconButton>
    </div>
  );
}
