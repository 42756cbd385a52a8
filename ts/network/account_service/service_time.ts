/**
 * The clock of the account service, read from its answers. Compare the dates in its lists with this time,
 * because the computer's clock may be wrong.
 */
import { watchWallClock } from '../../util/wall_clock_listener';
import { NetworkTime } from '../storage/network_time';

const wallClock = watchWallClock();
/** The computer's time minus the service's. Undefined until the service has answered. */
let offset: number | undefined;
let clockJumps = 0;

/** Returns the service's time in milliseconds. If it is unknown, returns the network's time. */
export function readServiceTime(): number {
  forgetAfterJump();
  return offset === undefined ? NetworkTime.now() : Date.now() - offset;
}

/**
 * Updates the service's time from `date`, the "Date" header of an answer. `jumpsBefore` is the result of
 * `countClockJumps` before the request. If the computer has slept since then, the date is outdated.
 */
export function learnServiceTime(date: string | null, jumpsBefore: number): void {
  const time = Date.parse(date ?? '');
  if (time && countClockJumps() === jumpsBefore) offset = Date.now() - time;
}

/** Returns how often the computer's clock has jumped. */
export function countClockJumps(): number {
  forgetAfterJump();
  return clockJumps;
}

function forgetAfterJump(): void {
  if (wallClock.readJump() === 0) return;
  offset = undefined;
  clockJumps += 1;
}
