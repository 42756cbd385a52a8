import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { useAppSelector } from '../hooks';

export const initialNetworkModalState = {
  infoLoading: false,
  /** what we have is still good, so it only looks as if it was fetched */
  infoFakeRefreshing: false,
  /** in milliseconds; 0 is never */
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
