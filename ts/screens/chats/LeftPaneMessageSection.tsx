/*
 * Switches between the chats and a closable overlay. The chats are unmounted while the overlay is
 * open, so the button's ref is read only when onLeft runs, and the focus goes nowhere if the
 * button isn't there.
 */
import { useRef } from 'react';
import { useLeftOverlayMode } from '../../store/section/selectors';
import { ConversationListShortcuts } from './ConversationListShortcuts';
import { ClosableOverlay } from './start/ClosableOverlay';
import { ZeltoChatsPane } from './ZeltoChatsPane';

/** Shows the chats, or the overlay in which a new chat is started. */
export function LeftPaneMessageSection() {
  const mode = useLeftOverlayMode();
  const newChatButton = useRef<HTMLButtonElement>(null);
  return (
    <>
      <ConversationListShortcuts />
      {mode ? (
        <ClosableOverlay
          key={mode.type}
          mode={mode}
          onLeft={() => newChatButton.current?.focus({ preventScroll: true })}
        />
      ) : (
        <ZeltoChatsPane newChatButton={newChatButton} />
      )}
    </>
  );
}
