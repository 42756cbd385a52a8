import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { log } from '../../util/logger';

/** Ringing here; ringing there; being connected, or connected anew; talking. */
export type CallStatus = 'incoming' | 'offering' | 'connecting' | 'ongoing';

/** The one call there can be: both its members are set, or neither is. */
export interface CallState {
  ongoingWith: string | undefined;
  ongoingCallStatus: CallStatus | undefined;
  callIsInFullScreen: boolean;
}

export const initialCallState: CallState = {
  ongoingWith: undefined,
  ongoingCallStatus: undefined,
  callIsInFullScreen: false,
};

type Party = PayloadAction<{ pubkey: string }>;

/** What does not fit the call there is changes nothing. */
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
    },
    startingCallWith(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith) {
        log.warn('cannot start a call with an ongoing call already: ongoingWith');
        return;
      }
      return { ongoingWith: pubkey, ongoingCallStatus: 'offering', callIsInFullScreen: false };
    },
    answerCall(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith !== pubkey || state.ongoingCallStatus !== 'incoming') {
        log.info('cannot answer a call we are not displaying a dialog with');
        return;
      }
      state.ongoingCallStatus = 'connecting';
      state.callIsInFullScreen = false;
    },
    callConnected(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith !== pubkey) {
        log.info('cannot answer a call we did not start or receive first');
        return;
      }
      if (state.ongoingCallStatus !== 'connecting' && state.ongoingCallStatus !== 'offering') {
        log.info(
          'cannot answer a call we are not connecting (and so answered) to or offering a call',
        );
        return;
      }
      state.ongoingCallStatus = 'ongoing';
      state.callIsInFullScreen = false;
    },
    callReconnecting(state, { payload: { pubkey } }: Party) {
      if (state.ongoingWith !== pubkey) {
        log.info('cannot reconnect a call we did not start or receive first');
        return;
      }
      if (state.ongoingCallStatus !== 'ongoing') {
        log.info('cannot reconnect a call we are not ongoing');
        return;
      }
      state.ongoingCallStatus = 'connecting';
    },
    endCall(state) {
      state.ongoingWith = undefined;
      state.ongoingCallStatus = undefined;
    },
    setFullScreenCall(state, { payload: isWanted }: PayloadAction<boolean>) {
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
  setFullScreenCall,
} = callSlice.actions;
export const callReducer = callSlice.reducer;
