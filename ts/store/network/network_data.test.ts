/*
 * Runs the two thunks for network data against a real store, with a mocked server call and a faked
 * clock. The tests check when the server is asked, what a failed answer does to the stored
 * figures, and how the loading flags end up. Each test makes its own store, while the mock is
 * shared and reset before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NetworkApi } from '../../network/network_information/network_api';
import { NetworkTime } from '../../network/storage/network_time';
import { createStore } from '../store';
import { networkDataActions } from './network_data';
import { setInfoLoading } from './network_page';

const { fetchInfoFromVessServer, refreshInfoFromVessServer } = networkDataActions;
const NOW = 1_800_000_000;
/**
 * The price is valid for 60 seconds from NOW. These times are in seconds, whereas the fake timers
 * take milliseconds.
 */
const PRICE = { usd: 2, usd_market_cap: 3, t_price: NOW, t_stale: NOW + 60 };
const FAILURE = { t: NOW, status_code: 500 };
const getInfo = vi.spyOn(NetworkApi, 'getInfo');

beforeEach(() => {
  vi.useFakeTimers({ now: NOW * 1000 });
  getInfo.mockReset().mockResolvedValue({ t: NOW, status_code: 200, price: PRICE } as never);
});
afterEach(() => {
  vi.useRealTimers();
});

test('does not fetch valid network data again; after a failure, keeps valid data and clears outdated data', async () => {
  const { dispatch, getState } = createStore();
  await dispatch(fetchInfoFromVessServer());
  // Not awaited yet: the flag is only true during the pause, and the pause ends only when the fake
  // timers are moved on.
  const refreshing = dispatch(refreshInfoFromVessServer());
  expect(getState().networkModal.infoFakeRefreshing).toBe(true);
  await vi.advanceTimersByTimeAsync(500);
  await refreshing;
  expect(getInfo).toHaveBeenCalledOnce();

  getInfo.mockResolvedValue(FAILURE as never);
  // This thunk asks the server even while the figures are valid. Only the refresh thunk checks
  // that first.
  await dispatch(fetchInfoFromVessServer());
  expect(getState().networkData).toMatchObject({ status_code: 500, price: PRICE });
  // With the 500 ms from before, the clock is now 61.5 seconds past NOW, beyond the 60 at which
  // the price expires.
  vi.advanceTimersByTime(61_000);
  await dispatch(fetchInfoFromVessServer());
  expect(getState().networkData.price.usd).toBeNull();
  expect(getState().networkModal).toMatchObject({ infoLoading: false, lastRefreshedTimestamp: 0 });
});

test("fetches outdated data again even if the computer's clock is slow", async () => {
  const { dispatch } = createStore();
  await dispatch(fetchInfoFromVessServer());
  // Only the next reading of the network's time is changed, which is the check in the refresh
  // thunk. The computer's clock stays at NOW.
  vi.spyOn(NetworkTime, 'nowSeconds').mockReturnValueOnce(PRICE.t_stale + 1);
  await dispatch(refreshInfoFromVessServer());
  expect(getInfo).toHaveBeenCalledTimes(2);
});

test("does not fetch the network's data again while they are already being fetched", async () => {
  const { dispatch, getState } = createStore();
  dispatch(setInfoLoading(true));
  // The thunk fails, but dispatch still resolves, with a rejected action, so nothing needs to be
  // caught here.
  await dispatch(fetchInfoFromVessServer());
  expect(getInfo).not.toHaveBeenCalled();
  expect(getState().networkModal.infoLoading).toBe(true);
});
