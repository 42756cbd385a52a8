/*
 * Keeps the state of the one current call and lets it move only along fixed paths. An outgoing
 * call goes from offering to ongoing, and an incoming one has to pass through connecting, which
 * answerCall sets. A lost connection leads from ongoing back to connecting, and callConnected ends
 * that detour. Reducers that take a pubkey compare it with the current party first, so late events
 * of another call can't disturb this one.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { CallGoodbye } from '../../shared/events';
import { log } from '../../util/logger';

/**
 * The states of a call: ringing here, ringing at the other side, connecting or reconnecting, and connected.
 */
type CallStatus = 'incoming' | 'offering' | 'connecting' | 'ongoing';

/** The current call. `ongoingWith` and `ongoingCallStatus` are either both set or both undefined. */
interface CallState {
  ongoingWith: string | undefined;
  ongoingCallStatus: CallStatus | undefined;
  callIsInFullScreen: boolean;
  /** True while a call that was connected before is connecting again. */
  isReconnecting: boolean;
  /** What the window shows after a call, until the user closes it or the next call begins. */
  goodbye: CallGoodbye | undefined;
}

export const initialCallState: CallState = {
  ongoingWith: undefined,
  ongoingCallStatus: undefined,
  callIsInFullScreen: false,
  isReconnecting: false,
  goodbye: undefined,
};

type Party = PayloadAction<{ pubkey: string }>;

/** Actions that don't fit the current call change nothing, and are logged. */
export const callSlice = createSlice({
  name: 'call',
  initialState: initialCallState,
  reducers: {
    incomingCall(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith && state.ongoingWith !== pubkey) {
        log.warn(`Got an incoming call action for ${pubkey} but we are already in a call.`);
        return;
      }
      state.ongoingWith = pubkey;
      state.ongoingCallStatus = 'incoming';
      state.goodbye = undefined;
    },
    startingCallWith(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith) {
        log.warn('cannot start a call with an ongoing call already: ongoingWith');
        return;
      }
      // Returning a new object replaces the whole state, so a goodbye or a full screen flag of the
      // previous call is gone as well.
      return { ...initialCallState, ongoingWith: pubkey, ongoingCallStatus: 'offering' };
    },
    answerCall(state, { payload: { pubkey } }: Party) {
      // The pubkey alone isn't enough: after startingCallWith it matches too, but the status is
      // 'offering', and only the other side can answer that call.
      if (state.ongoingWith !== pubkey || state.ongoingCallStatus !== 'incoming') {
        log.info('cannot answer a call we are not displaying a dialog with');
        return;
      }
      state.ongoingCallStatus = 'connecting';
      // The flag may still be set from an earlier call, because endCall leaves it alone.
      state.callIsInFullScreen = false;
    },
    callConnected(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith !== pubkey) {
        log.info('cannot answer a call we did not start or receive first');
        return;
      }
      // An outgoing call arrives here as 'offering', an answered or reconnecting one as
      // 'connecting'. A call that still rings here is turned away until answerCall has run.
      if (state.ongoingCallStatus !== 'connecting' && state.ongoingCallStatus !== 'offering') {
        log.info(
          'cannot answer a call we are not connecting (and so answered) to or offering a call',
        );
        return;
      }
      state.ongoingCallStatus = 'ongoing';
      state.callIsInFullScreen = false;
      state.isReconnecting = false;
    },
    callReconnecting(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith !== pubkey) {
        log.info('cannot reconnect a call we did not start or receive first');
        return;
      }
      // A second report of the same interruption finds 'connecting' and stops here.
      if (state.ongoingCallStatus !== 'ongoing') {
        log.info('cannot reconnect a call we are not ongoing');
        return;
      }
      state.ongoingCallStatus = 'connecting';
      state.isReconnecting = true;
    },
    // Takes no pubkey to compare, so it ends whatever call there is. Without a payload, an earlier
    // goodbye is removed too.
    endCall(state, { payload: goodbye }: PayloadAction<CallGoodbye | undefined>) {
      state.ongoingWith = undefined;
      state.ongoingCallStatus = undefined;
      state.isReconnecting = false;
      state.goodbye = goodbye;
    },
    closeGoodbye(state) {
      state.goodbye = undefined;
    },
    setFullScreenCall(state, { payload: isWanted }: PayloadAction<boolean>) {
      // A request for full screen before the call is connected is stored as false, not remembered
      // for later. Leaving full screen works in every status.
      state.callIsInFullScreen = isWanted && state.ongoingCallStatus === 'ongoing';
    },
  },
});

export const {
  incomingCall,
  startingCallWith,
  answerCall,
  callConnected,
  callReconnecting,
  endCall,
  closeGoodbye,
  setFullScreenCall,
} = callSlice.actions;
export const callReducer = callSlice.reducer;
