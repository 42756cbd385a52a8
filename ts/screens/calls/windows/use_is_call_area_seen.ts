import { useSyncExternalStore } from 'react';
import { getHasOngoingCallWithFocusedConvo } from '../../../store/calls/selectors';
import { useAppSelector } from '../../../store/hooks';
import { useIsMainInFront, useZeltoTab } from '../../../store/section/selectors';

/** Where the window shows one half at a time. */
const smallWindow = globalThis.matchMedia?.('(max-width: 719px)');

function follow(onChange: () => void) {
  smallWindow.addEventListener('change', onChange);
  return () => smallWindow.removeEventListener('change', onChange);
}

/** The open conversation may be behind another tab, or behind the list. */
export function useIsCallAreaSeen(): boolean {
  const isWithOpenConversation = useAppSelector(getHasOngoingCallWithFocusedConvo);
  const isInChats = useZeltoTab() === 'chats';
  const isInFront = useIsMainInFront();
  const isSmall = useSyncExternalStore(follow, () => smallWindow.matches);
  return isWithOpenConversation && isInChats && (isInFront || !isSmall);
}
