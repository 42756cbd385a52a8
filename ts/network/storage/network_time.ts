/**
 * The time of the service nodes, as far as we know it: they refuse what is signed at another one. Every
 * answer of a node tells its clock, and the average of the newest ones corrects our own.
 */

import { log } from '../../util/logger';
import { RingBuffer } from '../../util/ring_buffer';
import { Timestamp } from '../../util/timestamp';

const ROLLING_AVERAGE_WINDOW_SIZE = 10;

/** 31 December 2020: no node's clock is behind it. */
const EARLIEST_TIME = 1_609_419_600 * 1000;

/** Our time minus that of a node, in milliseconds. */
const offsets = new RingBuffer<number>(ROLLING_AVERAGE_WINDOW_SIZE);

export const NetworkTime = {
  now,
  nowSeconds: () => Math.floor(now() / 1000),
  nowTs: () => new Timestamp({ value: now(), expectedUnit: 'ms' }),
  getLatestTimestampOffset,
  setLatestTimestampOffset,
  reset: () => offsets.clear(),
};

export const GetNetworkTime = { handleTimestampOffsetFromNetwork };

/** In milliseconds. */
function now(): number {
  return Date.now() - getLatestTimestampOffset();
}

function getLatestTimestampOffset(): number {
  if (offsets.isEmpty()) {
    log.debug('latestTimestampOffset is not set yet');
    return 0;
  }
  const sum = offsets.toArray().reduce((total, offset) => total + offset, 0);
  return Math.floor(sum / offsets.getLength());
}

/** `request` names for the log what the node had been asked. */
function setLatestTimestampOffset(newOffset: number, request: string): void {
  const previous = offsets.toArray().at(-1);
  offsets.insert(newOffset);
  if (previous === undefined) {
    log.info(`first timestamp offset received:  ${newOffset}ms`);
  } else if (Math.abs(newOffset - previous) > 1000) {
    log.debug(
      `latestTimestampOffset changed more than 1s, from ${previous}ms to ${newOffset}ms on request "${request}" but we have a rolling average of ${getLatestTimestampOffset()}ms`,
    );
  }
}

/** Takes whatever a node has sent. */
function handleTimestampOffsetFromNetwork(request: string, snodeTimestamp: unknown): void {
  if (Number.isFinite(snodeTimestamp) && (snodeTimestamp as number) > EARLIEST_TIME) {
    setLatestTimestampOffset(Date.now() - (snodeTimestamp as number), request);
  }
}
