/**
 * The time of the service nodes, as far as we know it: they refuse what is signed at another one. Every
 * answer tells the clock of its node, and the middle one of the newest answers corrects our own: no
 * single node, however wrong its clock, moves what others agree on.
 */

import { tell } from '../../shared/news';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { RingBuffer } from '../../util/ring_buffer';
import { Timestamp } from '../../util/timestamp';
import { setConfigClockOffset } from '../../webworker/call_zuv_odizu_worker';

const REMEMBERED_ANSWERS = 10;
/** Until then our own clock is as good as that of the one node that has answered. */
const FEWEST_NODES = 2;

/** 31 December 2020: no node's clock is behind it. */
const EARLIEST_TIME = 1_609_419_600 * 1000;

interface Answer {
  nodeKey: string;
  /** our time minus that of the node, in milliseconds */
  offset: number;
}

const answers = new RingBuffer<Answer>(REMEMBERED_ANSWERS);

export const NetworkTime = {
  now,
  nowSeconds: () => Math.floor(now() / 1000),
  nowTs: () => new Timestamp({ value: now(), expectedUnit: 'ms' }),
  isKnown: () => readNewestOffsets() !== undefined,
  getLatestTimestampOffset,
  setLatestTimestampOffset,
  reset: () => answers.clear(),
};

export const GetNetworkTime = { handleTimestampOffsetFromNetwork };

/** In milliseconds. */
function now(): number {
  return Date.now() - getLatestTimestampOffset();
}

function getLatestTimestampOffset(): number {
  const offsets = readNewestOffsets();
  if (!offsets) {
    log.debug('latestTimestampOffset is not set yet');
    return 0;
  }
  // then two may be the middle ones, and our own clock decides between them
  if (offsets.length % 2 === 0) offsets.push(0);
  return offsets.sort((a, b) => a - b)[(offsets.length - 1) / 2];
}

/** One of each node; nothing as long as too few have answered. */
function readNewestOffsets(): number[] | undefined {
  const newestOfNodes = new Map(answers.toArray().map(({ nodeKey, offset }) => [nodeKey, offset]));
  return newestOfNodes.size < FEWEST_NODES ? undefined : [...newestOfNodes.values()];
}

/** `request` names for the log what the node had been asked. */
function setLatestTimestampOffset(offset: number, request: string, nodeKey: string): void {
  const previous = answers.toArray().at(-1)?.offset;
  const wasKnown = NetworkTime.isKnown();
  const offsetBefore = getLatestTimestampOffset();
  answers.insert({ nodeKey, offset });
  setConfigClockOffset(getLatestTimestampOffset());
  const change = Math.abs(getLatestTimestampOffset() - offsetBefore);
  if (wasKnown !== NetworkTime.isKnown() || change > DURATION.SECONDS) tell('networkTimeChanged');
  if (previous === undefined) {
    log.info(`first timestamp offset received:  ${offset}ms`);
  } else if (Math.abs(offset - previous) > 1000) {
    log.debug(
      `latestTimestampOffset changed more than 1s, from ${previous}ms to ${offset}ms on request "${request}" but we go by ${getLatestTimestampOffset()}ms`,
    );
  }
}

/** Takes whatever a node has sent. */
function handleTimestampOffsetFromNetwork(
  request: string,
  snodeTimestamp: unknown,
  nodeKey: string,
): void {
  if (Number.isFinite(snodeTimestamp) && (snodeTimestamp as number) > EARLIEST_TIME) {
    setLatestTimestampOffset(Date.now() - (snodeTimestamp as number), request, nodeKey);
  }
}
