/**
 * What follows from an action but is no state, such as a sound or a closing menu:
 *
 *     effects.startListening({ actionCreator: incomingCall, effect: () => ring() });
 */
import { createListenerMiddleware } from '@reduxjs/toolkit';

export const effects = createListenerMiddleware();
