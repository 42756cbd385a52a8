import { VessaEventEmitter } from '../util/event_emitter';

/** The page's one bus, for events that cross layers. */
export const pageEvents = new VessaEventEmitter();

/** Raised when an account is ready to be used: the page then connects to the network. */
export const REGISTRATION_DONE = 'registration_done';
