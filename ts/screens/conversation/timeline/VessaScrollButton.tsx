/*
 * Draws the button that leads back to the newest message, together with the unread count of the
 * selected chat. Visibility and count come from the store and the click goes to the caller's
 * callback, so the component neither scrolls nor tracks the scroll position itself.
 */
import { useUnreadCount } from '../../../store/conversations/hooks';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import { useAppSelector } from '../../../store/hooks';
import { VessaUnreadCount } from '../../../ui/icons/count_badges';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import styles from './timeline.module.css';

/** Scrolls to the newest message. Shown only while that is out of view. */
export function VessaScrollButton({ onClickScrollBottom }: { onClickScrollBottom: () => void }) {
  const isShown = useAppSelector(state => state.conversations.showScrollButton);
  const unreadCount = useUnreadCount(useSelectedConversationKey());
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // at every render.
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
