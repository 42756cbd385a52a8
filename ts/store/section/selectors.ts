/*
 * Reads the section slice for components, through hooks, and for code that has the state at hand,
 * through the exported selectors.
 */
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';

export const getIsAppFocused = (state: InboxState) => state.section.isAppFocused;
const getLeftOverlayModeType = (state: InboxState) => state.section.leftOverlayMode?.type;
export const getRightOverlayMode = (state: InboxState) => state.section.rightOverlayMode;
export const getZeltoTab = (state: InboxState) => state.section.zeltoTab || 'chats';

/**
 * Gives just the type, so replacing an overlay by one of the same type with other params is no
 * change for its users.
 */
export const useLeftOverlayModeType = () => useAppSelector(getLeftOverlayModeType);
export const useLeftOverlayMode = () => useAppSelector(state => state.section.leftOverlayMode);
export const useIsMainInFront = () => useAppSelector(state => state.section.isMainInFront);
export const useZeltoTab = () => useAppSelector(getZeltoTab);
