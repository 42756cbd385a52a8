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

/** Whose request is open, or who is blocked, shows no more than a name. */
export function ConversationHeaderWithDetails() {
  const id = useSelectedConversationKey();
  const isIncomingRequest = useIsIncomingRequest(id);
  const isOutgoingRequest = useIsOutgoingRequest(id);
  const isBlocked = useSelectedIsBlocked();
  const isSelecting = useIsMessageSelectionMode();
  const toggleSettings = useToggleConversationSettingsFor(id);
  useKeyboardShortcut({
    shortcut: KbdShortcut.conversationSettingsModal,
    handler: toggleSettings,
  });
  return (
    <header className={styles.bar}>
      {isIncomingRequest || isOutgoingRequest || isBlocked ? (
        <ConversationHeaderTitle />
      ) : (
        <>
          <ZeltoThreadHeader onOpenInfo={() => toggleSettings?.()} />
          {!isSelecting && <RecreateGroupButton />}
        </>
      )}
      {isSelecting && <SelectionOverlay />}
    </header>
  );
}

function ConversationHeaderTitle() {
  const title = useSelectedNicknameOrProfileNameOrShortenedPubkey();
  const showSettings = useShowConversationSettingsFor(useSelectedConversationKey());
  const open = showSettings && (() => showSettings({ settingsModalPage: 'default' }));
  return (
    <div className={styles.bareTitle} data-testid="header-conversation-name">
      {open ? (
        <button type="button" onClick={open}>
          {title}
        </button>
      ) : (
        title
      )}
    </div>
  );
}
