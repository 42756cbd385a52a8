/*
 * Keeps the chat shortcuts mounted beside either the chats or a start overlay. The overlay's key
 * is the mode's type, so another type mounts a new one.
 */
import { useLeftOverlayMode } from '../../store/section/selectors';
import { ConversationListShortcuts } from './ConversationListShortcuts';
import { StartOverlay } from './start/StartOverlay';
import { ZeltoChatsPane } from './ZeltoChatsPane';

/** All chats, or what begins a new one. */
export function ChatsSectionPane() {
  const mode = useLeftOverlayMode();
  return (
    <>
      <ConversationListShortcuts />
      {mode ? <StartOverlay key={mode.type} mode={mode} /> : <ZeltoChatsPane />}
    </>
  );
}
