import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { isDebugMode } from '../../util/env_vars';
import { useAppSelector } from '../hooks';

export const initialDebugState = { debugMode: isDebugMode() };

export const debugSlice = createSlice({
  name: 'debug',
  initialState: initialDebugState,
  reducers: {
    setDebugMode(state, { payload }: PayloadAction<boolean>) {
      state.debugMode = payload;
    },
  },
});

export const { setDebugMode } = debugSlice.actions;
export const useDebugMode = () => useAppSelector(state => state.debug.debugMode);
