import { expect, test } from 'vitest';
import { GetNetworkTime, NetworkTime } from './network_time';

test.each([
  [[], 0],
  [[10, 20, -30], 0],
  [[-1, -2], -2],
  [[...Array(10).fill(10), 100, 100, 100], 37],
])('offsets %j are taken as %i', (offsets, expected) => {
  NetworkTime.reset();
  for (const offset of offsets) NetworkTime.setLatestTimestampOffset(offset, 'info');
  expect(NetworkTime.getLatestTimestampOffset()).toBe(expected);
});

test('what cannot be the time of a node is ignored', () => {
  NetworkTime.reset();
  for (const time of [undefined, '1800000000000', 0, 1_609_419_600_000, Number.POSITIVE_INFINITY]) {
    GetNetworkTime.handleTimestampOffsetFromNetwork('info', time);
  }
  expect(NetworkTime.getLatestTimestampOffset()).toBe(0);
});
