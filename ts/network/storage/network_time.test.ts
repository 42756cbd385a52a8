import { expect, test } from 'vitest';
import { GetNetworkTime, NetworkTime } from './network_time';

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
  // our own clock was set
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
  'offsets %j are taken as %i',
  (offsets, expected) => {
    NetworkTime.reset();
    for (const [nodeKey, offset] of offsets) {
      NetworkTime.setLatestTimestampOffset(offset, 'info', nodeKey);
    }
    expect(NetworkTime.getLatestTimestampOffset()).toBe(expected);
  },
);

test('what cannot be the time of a node is ignored', () => {
  NetworkTime.reset();
  const times = [undefined, '1800000000000', 0, 1_609_419_600_000, Number.POSITIVE_INFINITY];
  times.forEach((time, index) => {
    GetNetworkTime.handleTimestampOffsetFromNetwork('info', time, `node ${index}`);
  });
  expect(NetworkTime.getLatestTimestampOffset()).toBe(0);
});
