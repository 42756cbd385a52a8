/** Decides which part of the window handles a key press. */
import type { ModalSlotId } from '../../../shared/dialogs';
import { getHasIncomingCall, getIsCallInFullScreen } from '../../../store/calls/selectors';
import { useAppSelector } from '../../../store/hooks';
import type { InboxState } from '../../../store/store';
import type { ShortcutScope } from '../../../ui/keyboard/shortcuts';

interface FocusScope {
  scope: ShortcutScope | 'compositionBoxInput' | 'conversationList' | ModalSlotId;
  /**
   * Only for the scope "message": the id of the message that must have the focus, or "all" for any message.
   */
  scopeId?: string;
}

export const useIsInScope = (scope: FocusScope) => useAppSelector(state => isInScope(state, scope));

/** Returns true if no dialog is open, no call is ringing, and no call is in full screen. */
export const useIsMainScreenFree = () =>
  useAppSelector(state => !getHasIncomingCall(state) && isInScope(state, { scope: 'mainScreen' }));

function isInScope(state: InboxState, { scope, scopeId }: FocusScope): boolean {
  const { modals, conversations } = state;
  const topModal = modals.modalStack.at(-1);
  const { focusedMessageId, isCompositionTextAreaFocused, showRightPanel } = conversations;
  if (scope === 'global') return true;
  // While a call rings, the user can still switch to another chat and go on typing there.
  if (scope !== 'mainScreen' && getHasIncomingCall(state)) return false;
  if (topModal) return scope === topModal;
  if (getIsCallInFullScreen(state)) return false;
  switch (scope) {
    case 'mainScreen':
      return true;
    case 'rightPanel':
      return showRightPanel;
    case 'conversationList':
      return !focusedMessageId && !isCompositionTextAreaFocused && !showRightPanel;
    case 'message':
      return Boolean(focusedMessageId) && (scopeId === 'all' || scopeId === focusedMessageId);
    case 'compositionBoxInput':
      return isCompositionTextAreaFocused;
    default:
      return false;
  }
}
