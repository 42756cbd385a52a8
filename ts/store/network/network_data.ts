/** The size of the network and the price of its token, as last fetched from its server. */
import { createAsyncThunk, createSlice } from '@reduxjs/toolkit';
import { NetworkApi, type NetworkInfo } from '../../network/network_information/network_api';
import { batchGlobalIsSuccess } from '../../network/onions/server_answer';
import { NetworkTime } from '../../network/storage/network_time';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';
import { setInfoFakeRefreshing, setInfoLoading, setLastRefreshedTimestamp } from './network_page';

/**
 * Figures are null until they have been fetched, and again after outdated ones were cleared.
 */
type Unknown<Figures> = { [Name in keyof Figures]: Figures[Name] | null };

interface NetworkDataState {
  /** The server's time in seconds. */
  t: number;
  status_code: number | null;
  price: Unknown<NetworkInfo['price']>;
  token: Unknown<NetworkInfo['token']>;
  network: Unknown<NetworkInfo['network']>;
}

/**
 * How long infoFakeRefreshing stays true when valid figures are merely shown again.
 */
const FAKE_REFRESH_MS = 500;

export const initialNetworkDataState: NetworkDataState = {
  t: 0,
  status_code: null,
  price: { usd: null, usd_market_cap: null, t_price: null, t_stale: null },
  token: { staking_requirement: null, staking_reward_pool: null, contract_address: null },
  network: { network_size: null, network_staked_tokens: null, network_staked_usd: null },
};

/**
 * Asks the server and leaves storing the answer to the fulfilled case of the slice. A failed
 * answer is still returned while the old figures are valid. Once they are outdated, they are
 * cleared and the thunk throws. An error thrown here becomes a rejected action, which the slice
 * doesn't handle.
 */
const fetchInfoFromVessServer = createAsyncThunk<Partial<NetworkInfo>, void, { state: InboxState }>(
  'networkData/fetchInfoFromVessServer',
  async (_, { dispatch, getState }) => {
    // Must stay outside the try block, or the finally part would reset the flag of the request
    // that is still running. Nothing is awaited between this check and setting the flag, so two
    // calls can't both pass.
    if (getState().networkModal.infoLoading) throw new Error('already loading');
    logStep('fetching the information');
    dispatch(setInfoLoading(true));
    try {
      const info = await NetworkApi.getInfo();
      if (!info) throw new Error('Data fetch failed');
      // Read after the answer has come, so that it is the current value. If it is null, there are
      // no dated figures to clear and a failed answer is passed on.
      const { t_stale } = getState().networkData.price;
      if (!batchGlobalIsSuccess(info) && t_stale && isPast(t_stale)) {
        dispatch(networkDataSlice.actions.clearCachedData());
        dispatch(setLastRefreshedTimestamp(0));
        throw new Error(
          `Data fetch failed with ${info.status_code} error. Clearing stale cache data.`,
        );
      }
      // Also reached by a failed answer if the old figures are kept. Unlike t and t_stale, this is
      // in milliseconds of the computer's clock.
      dispatch(setLastRefreshedTimestamp(Date.now()));
      return info;
    } finally {
      dispatch(setInfoLoading(false));
    }
  },
);

/**
 * Shows a short pretended refresh while the figures are valid, and otherwise starts a real fetch.
 */
const refreshInfoFromVessServer = createAsyncThunk<void, void, { state: InboxState }>(
  'networkData/refreshInfoFromVessServer',
  async (_, { dispatch, getState }) => {
    const { networkData, networkModal } = getState();
    const { t, price } = networkData;
    // A second refresh during the pause is ignored, since the end of the first would otherwise
    // reset the flag for both.
    if (networkModal.infoFakeRefreshing) return;
    // A t of 0 means that no answer has been stored yet.
    if (t && price.t_stale && !isPast(price.t_stale)) {
      logStep(`using what is known until ${price.t_stale}`);
      dispatch(setInfoFakeRefreshing(true));
      await sleepFor(FAKE_REFRESH_MS);
      dispatch(setInfoFakeRefreshing(false));
      dispatch(setLastRefreshedTimestamp(Date.now()));
      return;
    }
    // With t and t_stale known, this point is reached only when the figures are outdated. The flag
    // is reset so that a later refresh can fetch, while this one ends as rejected.
    if (networkModal.infoLoading && t && price.t_stale && t <= price.t_stale) {
      dispatch(setInfoLoading(false));
      throw new Error('Stuck loading');
    }
    // Not awaited, so the refresh ends before the answer arrives. Progress shows in infoLoading
    // instead.
    void dispatch(fetchInfoFromVessServer());
  },
);

export const networkDataSlice = createSlice({
  name: 'networkData',
  initialState: initialNetworkDataState,
  reducers: {
    // Keeps the time and status of the last stored answer. As t_stale becomes null, the next
    // refresh can't take the figures for valid.
    clearCachedData: ({ t, status_code }) => ({ ...initialNetworkDataState, t, status_code }),
  },
  extraReducers: builder => {
    builder.addCase(fetchInfoFromVessServer.fulfilled, (state, { payload }) => {
      const { t, status_code, price, token, network } = payload;
      const figures = { price, token, network };
      // If the request has failed, its answer has no price, token or network. Keep the old values.
      const told = Object.entries(figures).filter(([, figure]) => figure);
      // Each group of figures is replaced as a whole, not merged. An answer with only t and
      // status_code 500 changes those two and leaves price, token and network alone. A missing
      // status becomes null, but a missing t keeps the old one.
      return {
        ...state,
        t: t ?? state.t,
        status_code: status_code ?? null,
        ...Object.fromEntries(told),
      };
    });
  },
});

export const networkDataActions = {
  ...networkDataSlice.actions,
  fetchInfoFromVessServer,
  refreshInfoFromVessServer,
};

/**
 * Makes a hook out of a function that reads one value from this slice.
 */
const select =
  <Result>(read: (state: NetworkDataState) => Result) =>
  () =>
    useAppSelector(state => read(state.networkData));

/**
 * An unknown expiry counts as 0, so figures that were never fetched or were cleared are stale.
 */
export const useDataIsStale = select(({ price }) => isPast(price.t_stale ?? 0));
export const useUSDPrice = select(({ price }) => price.usd);
export const useUSDMarketCap = select(({ price }) => price.usd_market_cap);
export const usePriceTimestamp = select(({ price }) => price.t_price);
export const useStakingRewardPool = select(({ token }) => token.staking_reward_pool);
export const useNetworkSize = select(({ network }) => network.network_size);
export const useNetworkStakedTokens = select(({ network }) => network.network_staked_tokens);
export const useNetworkStakedUSD = select(({ network }) => network.network_staked_usd);

/**
 * Returns true if this time has passed. Uses the network's time: if the computer's clock was slow, outdated
 * figures would never be fetched again.
 */
function isPast(seconds: number): boolean {
  // The second of expiry itself still counts as valid: with 1000 given, the result is false at
  // 1000 and true at 1001.
  return NetworkTime.nowSeconds() > seconds;
}

function logStep(step: string): void {
  if (getFeatureFlag('debugServerRequests')) log.info(`[networkData] ${step}`);
}
