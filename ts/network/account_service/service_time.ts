/**
 * The clock of the account service, read from its answers. Compare the dates in its lists with this time,
 * because the computer's clock may be wrong.
 */
import { watchWallClock } from '../../util/wall_clock_listener';
import { NetworkTime } from '../storage/network_time';

const wallClock = watchWallClock();
/** The computer's time minus the service's. Undefined until the service has answered. */
let offset: number | undefined;

/** Returns the service's time in milliseconds. If it is unknown, returns the network's time. */
export function readServiceTime(): number {
  forgetAfterJump();
  return offset === undefined ? NetworkTime.now() : Date.now() - offset;
}

/** Updates the service's time from `date`, the "Date" header of an answer. */
export function learnServiceTime(date: string | null): void {
  forgetAfterJump();
  const time = Date.parse(date ?? '');
  if (time) offset = Date.now() - time;
}

function forgetAfterJump(): void {
  if (wallClock.readJump() !== 0) offset = undefined;
}
