/**
 * The clock of the account service, read from its answers. Compare the dates in its lists with this time,
 * because the computer's clock may be wrong.
 */
import { type ClockReading, NetworkTime } from '../storage/network_time';

/** The computer's time minus the service's, when the service last answered. */
let latest: ClockReading | undefined;

/** Returns the service's time in milliseconds. If it is unknown, returns the network's time. */
export function readServiceTime(): number {
  const isKnown = latest?.jumps === NetworkTime.readClock().jumps;
  return latest && isKnown ? Date.now() - latest.offset : NetworkTime.now();
}

/**
 * Updates the service's time from `date`, the "Date" header of an answer. `jumps` tells how often the
 * computer's clock had jumped before the request. If it has jumped since then, the date may be outdated.
 */
export function learnServiceTime(date: string | null, jumps: number): void {
  const time = Date.parse(date ?? '');
  if (time && NetworkTime.readClock().jumps === jumps)
    latest = { offset: Date.now() - time, jumps };
}
