/**
 * The clock by which messages disappear, and by which screens count down. It is never ahead of the network's
 * time.
 */
import { Storage } from '../../data/storage';
import { isNetworkOnline } from '../../network/onions/network_status';
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/events';
import { LAST_NETWORK_TIME_ITEM } from '../../shared/last_network_time';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

const SAVE_INTERVAL = 10 * DURATION.MINUTES;
const QUESTION_INTERVAL = 10 * DURATION.SECONDS;

/** The last reliable time, and the value of `performance.now()` at that moment. */
let certain: { time: number; at: number } | undefined;

/**
 * Returns the network's time in milliseconds. While that is unknown, continues from the last known time,
 * which may be from the last run. So this clock may be behind, but no message expires too early.
 */
export function readExpiryClock(): number {
  const time = NetworkTime.isKnown() ? NetworkTime.now() : undefined;
  // Call `performance.now()` last. If the computer pauses between the two calls, this clock is then behind,
  // so that messages never expire too early.
  const at = performance.now();
  if (time !== undefined) certain = { time, at };
  certain ??= { time: Storage.get(LAST_NETWORK_TIME_ITEM, Date.now()), at };
  return certain.time + Math.floor(at - certain.at);
}

/**
 * Returns the expiry clock or the network's time, whichever is later. Use it to compare with dates from the
 * network, because the expiry clock may be behind.
 */
export function readLatestTime(): number {
  return Math.max(readExpiryClock(), NetworkTime.now());
}

/**
 * Calls `onChange` after each `networkTimeChanged` event. Also asks for the network's time while it is
 * unknown.
 */
export function followNetworkTime(onChange: () => void): void {
  listen('networkTimeChanged', () => {
    saveClock();
    askIfUnknown();
    onChange();
  });
  setInterval(askIfUnknown, QUESTION_INTERVAL);
  setInterval(saveClock, SAVE_INTERVAL);
}

function saveClock(): void {
  Storage.put(LAST_NETWORK_TIME_ITEM, readExpiryClock()).catch(error =>
    log.warn('saving the network time failed:', error),
  );
}

function askIfUnknown(): void {
  if (!NetworkTime.isKnown() && isNetworkOnline()) void askForNetworkTime();
}
