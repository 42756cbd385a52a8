import { useSyncExternalStore } from 'react';
import { getHasOngoingCallWithFocusedConvo } from '../../../store/calls/selectors';
import { useAppSelector } from '../../../store/hooks';
import { useIsMainInFront, useZeltoTab } from '../../../store/section/selectors';

/** Below this width the window shows either the list or the conversation. */
const smallWindow = globalThis.matchMedia?.('(max-width: 719px)');

function follow(onChange: () => void) {
  smallWindow.addEventListener('change', onChange);
  return () => smallWindow.removeEventListener('change', onChange);
}

/**
 * Returns true if the conversation with the call is visible. It is not if another section is open, or if the
 * chat list covers it in a small window.
 */
export function useIsCallAreaSeen(): boolean {
  const isWithOpenConversation = useAppSelector(getHasOngoingCallWithFocusedConvo);
  const isInChats = useZeltoTab() === 'chats';
  const isInFront = useIsMainInFront();
  const isSmall = useSyncExternalStore(follow, () => smallWindow.matches);
  return isWithOpenConversation && isInChats && (isInFront || !isSmall);
}
