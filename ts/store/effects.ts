/**
 * What follows from a change but is no part of it: a sound, a closing menu, the next action.
 *
 *     addEffect({ actionCreator: incomingCall, effect: () => ring() });
 */
import { createListenerMiddleware } from '@reduxjs/toolkit';
import type { InboxDispatch, InboxState } from './store';

export const effects = createListenerMiddleware();
export const addEffect = effects.startListening.withTypes<InboxState, InboxDispatch>();
