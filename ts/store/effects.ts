/**
 * What follows from a change but is no part of it: a sound, a closing menu, the next action.
 *
 *     addEffect({ actionCreator: incomingCall, effect: () => ring() });
 */
import { createListenerMiddleware, isRejected } from '@reduxjs/toolkit';
import { log } from '../util/logger';
import type { InboxDispatch, InboxState } from './store';

export const effects = createListenerMiddleware();
export const addEffect = effects.startListening.withTypes<InboxState, InboxDispatch>();

// nobody else hears of an asynchronous action that has failed
addEffect({
  matcher: isRejected,
  effect: ({ type, error }) =>
    log.error(`[${type.replace(/\/rejected$/, '')}] rejected ${error.message}`),
});
