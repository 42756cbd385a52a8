import { log } from '../../util/logger';

const VOLUME = 0.6;

let player: HTMLAudioElement | undefined;
let currentlyRinging = false;
let isSilenced = false;

/** Starts or stops the ringtone. It is played while somebody calls us, and while we wait for an answer. */
export function setIsRinging(isRinging: boolean): void {
  if (isSilenced || isRinging === currentlyRinging) return;
  currentlyRinging = isRinging;
  if (!isRinging) {
    player?.pause();
    player?.load();
    return;
  }
  if (!player) {
    player = new Audio('./sound/ringing.mp3');
    player.loop = true;
    player.volume = VOLUME;
  }
  player.play().catch(error => log.info('[dudizuz calls] could not play the ringtone:', error));
}

/** Stops the ringtone, and never plays it again. Call it when the page is closing. */
export function silenceRingtone(): void {
  setIsRinging(false);
  isSilenced = true;
}
