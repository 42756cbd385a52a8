/**
 * Pauses the voice note or video that is playing when another one starts, a call begins or the user records.
 */
import { listen } from '../../../shared/events';

const CALL_BEGINNINGS = ['incomingCall', 'startingCallWith', 'answerCall'];

let playing: HTMLMediaElement | undefined;

export function silenceOthers(element?: HTMLMediaElement): void {
  if (playing !== element) playing?.pause();
  playing = element;
}

listen('callChanged', ({ change }) => {
  if (CALL_BEGINNINGS.includes(change)) silenceOthers();
});
