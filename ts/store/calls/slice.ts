import { createSlice } from '@reduxjs/toolkit';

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

export const callSlice = createSlice({
  name: 'call',
  initialState: initialCallState,
  reducers: {},
});
