import { expect, test, vi } from 'vitest';
import { DURATION } from '../../util/constants';
import { GetNetworkTime, NetworkTime } from './network_time';

const DAY = DURATION.DAYS;

test.each([
  [[], 0],
  [[['a', 10]], 0],
  [
    [
      ['a', -90],
      ['a', -90],
      ['a', -90],
    ],
    0,
  ],
  [
    [
      ['a', 10],
      ['b', 20],
      ['c', -30],
    ],
    10,
  ],
  [
    [
      ['liar', 1e7],
      ['a', 20],
    ],
    20,
  ],
  [
    [
      ['a', 20],
      ['b', 30],
      ['c', 25],
      ['liar', -1e7],
    ],
    20,
  ],
  // The computer's clock was set between these answers, so only the newest answer of each node counts.
  [
    [
      ['a', 0],
      ['b', 0],
      ['c', 0],
      ['a', 90],
      ['b', 90],
    ],
    90,
  ],
] as Array<[Array<[nodeKey: string, offset: number]>, number]>)(
  'if the clocks of nodes differ from ours by %j, corrects our time by %i',
  (offsets, expected) => {
    NetworkTime.reset();
    for (const [nodeKey, offset] of offsets) {
      NetworkTime.setLatestTimestampOffset(offset, 'info', nodeKey);
    }
    expect(NetworkTime.getLatestTimestampOffset()).toBe(expected);
  },
);

test.each([
  // After the title: how far the clock is ahead, how far it jumps, and how wrong our guess of the network's
  // time is after that.
  ['is set back', 0, -DAY, 0],
  ['is set right from ahead', DAY, -DAY, 0],
  ['is set right from behind', -DAY, DAY, 0],
  ['goes on while the computer sleeps', 0, DAY, DAY],
])('when the clock %s, the time is unknown until nodes answer', (_, ahead, jump, slept) => {
  const rightClock = Date.now;
  let error = ahead;
  vi.spyOn(Date, 'now').mockImplementation(() => rightClock() + error);
  const answer = () => {
    for (const node of ['a', 'b', 'c']) {
      const time = rightClock();
      GetNetworkTime.handleTimestampOffsetFromNetwork('info', time, node);
    }
  };
  NetworkTime.reset();
  answer();
  const reading = NetworkTime.readClock();
  error += jump;
  expect(NetworkTime.isKnown()).toBe(false);
  expect(Math.abs(NetworkTime.now() - slept - rightClock())).toBeLessThan(1000);
  const guess = NetworkTime.readClock();
  answer();
  expect(NetworkTime.isKnown()).toBe(true);
  expect(Math.abs(NetworkTime.now() - rightClock())).toBeLessThan(1000);
  // `reading` was taken before the clock jumped, when the time was known. `guess` was taken after the jump,
  // when the time could only be guessed.
  expect(Math.abs(NetworkTime.getErrorOf(reading))).toBeLessThan(1000);
  expect(Math.abs(NetworkTime.getErrorOf(guess) - slept)).toBeLessThan(1000);
  vi.restoreAllMocks();
});

test("is never ahead of the nodes' time after slow answers have corrected it", () => {
  NetworkTime.reset();
  const getTimeOfNodes = () => Date.now() - DURATION.HOURS;
  for (const node of ['a', 'b', 'c']) {
    const durationMs = 10 * DURATION.SECONDS;
    GetNetworkTime.handleTimestampOffsetFromNetwork('info', getTimeOfNodes(), node, durationMs);
  }
  expect(NetworkTime.now()).toBeLessThanOrEqual(getTimeOfNodes());
});

test('ignores invalid times that nodes return', () => {
  NetworkTime.reset();
  const times = [undefined, '1800000000000', 0, 1_609_419_600_000, Number.POSITIVE_INFINITY];
  times.forEach((time, index) => {
    GetNetworkTime.handleTimestampOffsetFromNetwork('info', time, `node ${index}`);
  });
  expect(NetworkTime.getLatestTimestampOffset()).toBe(0);
});
