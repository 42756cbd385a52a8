/*
 * Replays short lists of call actions through the reducer, from the initial state on, and compares
 * a one-line summary of the state they lead to. Several rows end with an action that doesn't fit
 * the call, so the summary must be the same as before it.
 */
import { expect, test } from 'vitest';
import {
  answerCall,
  callConnected,
  callReconnecting,
  callReducer,
  endCall,
  incomingCall,
  initialCallState,
  setFullScreenCall,
  startingCallWith,
} from './slice';

const ada = { pubkey: 'ada' };
const bo = { pubkey: 'bo' };

test.each([
  ['ignores a second caller', [incomingCall(ada), incomingCall(bo)], 'ada incoming'],
  [
    'does not call somebody whose call is ringing',
    [incomingCall(ada), startingCallWith(ada)],
    'ada incoming',
  ],
  ['cannot answer an outgoing call', [startingCallWith(ada), answerCall(ada)], 'ada offering'],
  [
    'does not connect a call before it is answered',
    [incomingCall(ada), callConnected(ada)],
    'ada incoming',
  ],
  [
    'ignores a connection with somebody else',
    [startingCallWith(ada), callConnected(bo)],
    'ada offering',
  ],
  [
    'keeps full screen while reconnecting',
    [
      startingCallWith(ada),
      setFullScreenCall(true),
      callConnected(ada),
      setFullScreenCall(true),
      callReconnecting(ada),
    ],
    'ada connecting full again',
  ],
  ['clears the state when the call ends', [incomingCall(ada), answerCall(ada), endCall()], ''],
  ['shows a goodbye after a call', [startingCallWith(ada), endCall(ada)], 'goodbye ada'],
  ['removes the goodbye when the next call rings', [endCall(ada), incomingCall(bo)], 'bo incoming'],
])('%s', (_, actions, outcome) => {
  const state = actions.reduce(callReducer, initialCallState);
  // Parts that are undefined or false drop out below, so an idle state gives an empty text. In the
  // full screen row, the first request comes while the call is still offering and is refused. The
  // second comes once it is connected, and survives the reconnection.
  const seen = [
    state.ongoingWith,
    state.ongoingCallStatus,
    state.callIsInFullScreen && 'full',
    state.isReconnecting && 'again',
    state.goodbye && `goodbye ${state.goodbye.pubkey}`,
  ];
  expect(seen.filter(Boolean).join(' ')).toBe(outcome);
});
