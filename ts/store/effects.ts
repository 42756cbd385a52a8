/**
 * Side effects of actions, such as a sound, closing a menu, or dispatching another action.
 *
 *     addEffect({ actionCreator: incomingCall, effect: () => ring() });
 */
import { createListenerMiddleware, isRejected } from '@reduxjs/toolkit';
import { log } from '../util/logger';
import type { InboxDispatch, InboxState } from './store';

export const effects = createListenerMiddleware();
export const addEffect = effects.startListening.withTypes<InboxState, InboxDispatch>();

// Log failed async actions, since most callers don't check the result.
addEffect({
  matcher: isRejected,
  effect: ({ type, error }) =>
    log.error(`[${type.replace(/\/rejected$/, '')}] rejected ${error.message}`),
});
