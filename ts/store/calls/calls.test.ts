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
  ['a second caller changes nothing', [incomingCall(ada), incomingCall(bo)], 'ada incoming'],
  ['whoever rings is not called', [incomingCall(ada), startingCallWith(ada)], 'ada incoming'],
  ['our own call is not ours to answer', [startingCallWith(ada), answerCall(ada)], 'ada offering'],
  ['nobody talks unanswered', [incomingCall(ada), callConnected(ada)], 'ada incoming'],
  ['others do not connect', [startingCallWith(ada), callConnected(bo)], 'ada offering'],
  [
    'full screen outlives a break, and ends with the new connection',
    [
      startingCallWith(ada),
      setFullScreenCall(true),
      callConnected(ada),
      setFullScreenCall(true),
      callReconnecting(ada),
    ],
    'ada connecting full again',
  ],
  ['an end ends everything', [incomingCall(ada), answerCall(ada), endCall()], ''],
  ['a goodbye is shown after a call', [startingCallWith(ada), endCall(ada)], 'goodbye ada'],
  ['a goodbye does not cover the next call', [endCall(ada), incomingCall(bo)], 'bo incoming'],
])('%s', (_, actions, outcome) => {
  const state = actions.reduce(callReducer, initialCallState);
  const seen = [
    state.ongoingWith,
    state.ongoingCallStatus,
    state.callIsInFullScreen && 'full',
    state.isReconnecting && 'again',
    state.goodbye && `goodbye ${state.goodbye.pubkey}`,
  ];
  expect(seen.filter(Boolean).join(' ')).toBe(outcome);
});
