/** Selectors for the current call. There is at most one. "Ongoing" means any call that isn't ringing here. */
import { getSelectedConversationKey } from '../conversations/selected';
import { getZeltoTab } from '../section/selectors';
import type { InboxState } from '../store';

export function getHasIncomingCallFrom({ call }: InboxState): string | undefined {
  return call.ongoingCallStatus === 'incoming' ? call.ongoingWith : undefined;
}

export const getHasIncomingCall = (state: InboxState) => Boolean(getHasIncomingCallFrom(state));

/** Returns the conversation with the other party, or undefined if there is no ongoing call. */
function getHasOngoingCallWith({ call, conversations }: InboxState) {
  const isLive = call.ongoingWith && call.ongoingCallStatus !== 'incoming';
  return isLive ? conversations.conversationLookup.get(call.ongoingWith) : undefined;
}

export const getHasOngoingCall = (state: InboxState) => Boolean(getHasOngoingCallWith(state));
export const getHasOngoingCallWithPubkey = (state: InboxState) => getHasOngoingCallWith(state)?.id;

/**
 * Returns true if the user can start a call. That is not possible during a call or while one is ringing.
 */
export const getCanCall = (state: InboxState) =>
  !getHasIncomingCall(state) && !getHasOngoingCall(state);

export function getHasOngoingCallWithFocusedConvo(state: InboxState): boolean {
  const id = getHasOngoingCallWithPubkey(state);
  return id !== undefined && id === getSelectedConversationKey(state);
}

export const getCallWithFocusedConvoIsOffering = (state: InboxState) =>
  getCallStateWithFocusedConvo(state) === 'offering';
export const getCallWithFocusedConvosIsConnecting = (state: InboxState) =>
  getCallStateWithFocusedConvo(state) === 'connecting';
export const getCallWithFocusedConvosIsConnected = (state: InboxState) =>
  getCallStateWithFocusedConvo(state) === 'ongoing';

/** Returns true if the call covers the whole window. */
export const getIsCallInFullScreen = (state: InboxState) =>
  state.call.callIsInFullScreen &&
  getHasOngoingCallWithFocusedConvo(state) &&
  getZeltoTab(state) === 'chats';

function getCallStateWithFocusedConvo(state: InboxState) {
  const { ongoingWith, ongoingCallStatus } = state.call;
  const isOpen = ongoingWith && ongoingWith === getSelectedConversationKey(state);
  return isOpen ? ongoingCallStatus : undefined;
}
