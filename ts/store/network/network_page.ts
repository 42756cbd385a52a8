import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { useAppSelector } from '../hooks';

export const initialNetworkModalState = {
  infoLoading: false,
  /** True while the page only pretends to refresh, because the current data are still valid. */
  infoFakeRefreshing: false,
  /** The time of the last refresh, in milliseconds. 0 means never. */
  lastRefreshedTimestamp: 0,
};

export const networkModalSlice = createSlice({
  name: 'networkModal',
  initialState: initialNetworkModalState,
  reducers: {
    setInfoLoading(state, { payload }: PayloadAction<boolean>) {
      state.infoLoading = payload;
    },
    setInfoFakeRefreshing(state, { payload }: PayloadAction<boolean>) {
      state.infoFakeRefreshing = payload;
    },
    setLastRefreshedTimestamp(state, { payload }: PayloadAction<number>) {
      state.lastRefreshedTimestamp = payload;
    },
  },
});

export const { setInfoLoading, setInfoFakeRefreshing, setLastRefreshedTimestamp } =
  networkModalSlice.actions;

export const useInfoLoading = () => useAppSelector(state => state.networkModal.infoLoading);
export const useInfoFakeRefreshing = () =>
  useAppSelector(state => state.networkModal.infoFakeRefreshing);
export const useLastRefreshedTimestamp = () =>
  useAppSelector(state => state.networkModal.lastRefreshedTimestamp);
