/*
 * Chooses the header for the open conversation and adds the bar for selected messages. Requests in
 * both directions and blocked conversations get the bare title, the others get ZeltoThreadHeader
 * and RecreateGroupButton, which renders nothing unless we are admin of a legacy group. The
 * selection bar can appear with either header, but the button for recreating the group is hidden
 * meanwhile.
 */
import { useIsIncomingRequest, useIsOutgoingRequest } from '../../../store/conversations/hooks';
import {
  useIsMessageSelectionMode,
  useSelectedConversationKey,
  useSelectedIsBlocked,
  useSelectedNicknameOrProfileNameOrShortenedPubkey,
} from '../../../store/conversations/selected';
import { KbdShortcut } from '../../../ui/keyboard/shortcuts';
import {
  useShowConversationSettingsFor,
  useToggleConversationSettingsFor,
} from '../../actions/conversation_settings';
import { useKeyboardShortcut } from '../../common/keyboard/use_keyboard_shortcut';
import styles from './header.module.css';
import { RecreateGroupButton } from './RecreateGroupButton';
import { SelectionOverlay } from './SelectionOverlay';
import { ZeltoThreadHeader } from './ZeltoThreadHeader';

/** The header of the open conversation. For message requests and blocked contacts it shows only the name. */
export function ConversationHeaderWithDetails() {
  const id = useSelectedConversationKey();
  const isIncomingRequest = useIsIncomingRequest(id);
  const isOutgoingRequest = useIsOutgoingRequest(id);
  const isBlocked = useSelectedIsBlocked();
  const isSelecting = useIsMessageSelectionMode();
  // Without showSettings there is no openInfo either. The bare title is then plain text, while
  // ZeltoThreadHeader gets a wrapper that does nothing.
  const showSettings = useShowConversationSettingsFor(id);
  // A click only opens the settings: if it also closed them, a double click would have no effect.
  const openInfo = showSettings && (() => showSettings({ settingsModalPage: 'default' }));
  // Unlike a click, the shortcut toggles the settings. It is registered before the choice of the
  // header, so it doesn't depend on which one is shown.
  useKeyboardShortcut({
    shortcut: KbdShortcut.conversationSettingsModal,
    handler: useToggleConversationSettingsFor(id),
  });
  return (
    <header className={styles.bar}>
      {isIncomingRequest || isOutgoingRequest || isBlocked ? (
        <ConversationHeaderTitle onOpenInfo={openInfo} />
      ) : (
        <>
          <ZeltoThreadHeader onOpenInfo={() => openInfo?.()} />
          {!isSelecting && <RecreateGroupButton />}
        </>
      )}
      {isSelecting && <SelectionOverlay />}
    </header>
  );
}

/**
 * Uses the same test id as the name in ZeltoThreadHeader. The two are never rendered together, so
 * the id stays unique within the header.
 */
function ConversationHeaderTitle({ onOpenInfo }: { onOpenInfo: (() => void) | null }) {
  const title = useSelectedNicknameOrProfileNameOrShortenedPubkey();
  return (
    <div className={styles.bareTitle} data-testid="header-conversation-name">
      {onOpenInfo ? (
        <button type="button" onClick={onOpenInfo}>
          {title}
        </button>
      ) : (
        title
      )}
    </div>
  );
}
