/**
 * The time of the service nodes, which refuse requests that were signed at another time. It is the computer's
 * clock, corrected by the times in the nodes' answers.
 *
 * Until nodes have answered, and again after each jump of the computer's clock, the time is unknown, and
 * `now` returns a guess.
 */

import { tell } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { RingBuffer } from '../../util/ring_buffer';
import { Timestamp } from '../../util/timestamp';
import { watchWallClock } from '../../util/wall_clock_listener';
import { setConfigClockOffset } from '../../webworker/call_zuv_odizu_worker';

const REMEMBERED_ANSWERS = 10;
/**
 * `NetworkTime` corrects the computer's time only after this many nodes have answered, since one may be
 * wrong.
 */
const FEWEST_NODES = 2;

/** 31 December 2020. Earlier times are ignored as errors. */
const EARLIEST_TIME = 1_609_419_600 * 1000;

interface Answer {
  nodeKey: string;
  /** Our time minus the node's time, in milliseconds. */
  offset: number;
}

/**
 * The state of the computer's clock when a timestamp was made: its assumed error in milliseconds, and how
 * often it had jumped.
 */
export interface ClockReading {
  offset: number;
  jumps: number;
}

const answers = new RingBuffer<Answer>(REMEMBERED_ANSWERS);
const wallClock = watchWallClock();
/** The assumed offset of the computer's clock until enough nodes have answered. */
let guessedOffset = 0;
/** The offset of the computer's clock just before each of its jumps, or undefined if it was unknown. */
const offsetsBeforeJumps: Array<number | undefined> = [];

export const NetworkTime = {
  now,
  nowSeconds: () => Math.floor(now() / 1000),
  nowTs: () => new Timestamp({ value: now(), expectedUnit: 'ms' }),
  isKnown,
  getLatestTimestampOffset,
  setLatestTimestampOffset,
  readClock: (): ClockReading => ({
    offset: getLatestTimestampOffset(),
    jumps: offsetsBeforeJumps.length,
  }),
  getErrorOf,
  reset(): void {
    wallClock.readJump();
    answers.clear();
    guessedOffset = 0;
  },
};

export const GetNetworkTime = { handleTimestampOffsetFromNetwork };

/** Returns the network's time in milliseconds. */
function now(): number {
  return Date.now() - getLatestTimestampOffset();
}

function isKnown(): boolean {
  handleJump();
  return readNewestOffsets() !== undefined;
}

function getLatestTimestampOffset(): number {
  handleJump();
  const offset = findMiddleOffset();
  if (offset === undefined) log.debug('latestTimestampOffset is not set yet');
  return offset ?? guessedOffset;
}

/**
 * Returns how many milliseconds an earlier reading of this clock was ahead. Answers of nodes may have
 * corrected the clock since then.
 */
function getErrorOf({ offset, jumps }: ClockReading): number {
  const latest = getLatestTimestampOffset();
  const isCurrent = jumps === offsetsBeforeJumps.length;
  return ((isCurrent ? latest : offsetsBeforeJumps[jumps]) ?? offset) - offset;
}

function handleJump(): void {
  const jump = wallClock.readJump();
  if (jump === 0) return;
  const offset = findMiddleOffset();
  offsetsBeforeJumps.push(offset);
  answers.clear();
  guessedOffset = offset === undefined ? 0 : guessOffsetAfter(jump, offset);
  setConfigClockOffset(guessedOffset);
  log.info(`the clock has jumped by ${jump}ms: the time of the network is unknown`);
  // The caller may be in the middle of an update, so emit the event later.
  queueMicrotask(() => tell('networkTimeChanged'));
}

/**
 * Guesses the new offset after a jump of the computer's clock. If the clock went back, or is nearer to the
 * right time than before, somebody has set it. Otherwise the computer has slept, and the offset is the same.
 */
function guessOffsetAfter(jump: number, offset: number): number {
  const wasSet = jump < 0 || Math.abs(offset + jump) < Math.abs(offset);
  return wasSet ? offset + jump : offset;
}

function findMiddleOffset(): number | undefined {
  const offsets = readNewestOffsets();
  if (!offsets) return undefined;
  // For an even number of offsets, add 0 for our own clock, so that one offset is in the middle.
  if (offsets.length % 2 === 0) offsets.push(0);
  return offsets.sort((a, b) => a - b)[(offsets.length - 1) / 2];
}

/**
 * Returns the newest difference between the clock of each node and ours, or undefined if too few nodes have
 * answered.
 */
function readNewestOffsets(): number[] | undefined {
  const newestOfNodes = new Map(answers.toArray().map(({ nodeKey, offset }) => [nodeKey, offset]));
  return newestOfNodes.size < FEWEST_NODES ? undefined : [...newestOfNodes.values()];
}

/** Adds the difference between a node's clock and ours. `request` is named in log lines. */
function setLatestTimestampOffset(offset: number, request: string, nodeKey: string): void {
  const wasKnown = isKnown();
  const previous = answers.toArray().at(-1)?.offset;
  const offsetBefore = getLatestTimestampOffset();
  answers.insert({ nodeKey, offset });
  setConfigClockOffset(getLatestTimestampOffset());
  const change = Math.abs(getLatestTimestampOffset() - offsetBefore);
  if (wasKnown !== isKnown() || change > DURATION.SECONDS) tell('networkTimeChanged');
  if (previous === undefined) {
    log.info(`first timestamp offset received:  ${offset}ms`);
  } else if (Math.abs(offset - previous) > 1000) {
    log.debug(
      `latestTimestampOffset changed more than 1s, from ${previous}ms to ${offset}ms on request "${request}" but we go by ${getLatestTimestampOffset()}ms`,
    );
  }
}

/**
 * Corrects our time with the time in a node's answer, unless that is invalid. The node may have read its
 * clock at any moment of the request, which took `durationMs`. So our time changes only if it was wrong at
 * every such moment. Otherwise slow answers would set it back. A corrected time may be behind the node's, but
 * never ahead of it, so that no message disappears early.
 */
function handleTimestampOffsetFromNetwork(
  request: string,
  snodeTimestamp: unknown,
  nodeKey: string,
  durationMs = 0,
): void {
  if (!Number.isFinite(snodeTimestamp) || (snodeTimestamp as number) <= EARLIEST_TIME) return;
  const largest = Date.now() - (snodeTimestamp as number);
  const smallest = Math.floor(largest - durationMs);
  const current = getLatestTimestampOffset();
  const canBeRight = current >= smallest && current <= largest;
  setLatestTimestampOffset(canBeRight ? current : largest, request, nodeKey);
}
