/*
 * Holds the debug mode and a count of flag changes, with a hook to read each. The mode starts from
 * the environment when the module loads, and an action can replace it later.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { isDebugMode } from '../../util/env_vars';
import { useAppSelector } from '../hooks';

export const initialDebugState = {
  debugMode: isDebugMode(),
  /** Feature flags aren't part of the store. This counter makes the screens read them again. */
  flagChanges: 0,
};

export const debugSlice = createSlice({
  name: 'debug',
  initialState: initialDebugState,
  reducers: {
    setDebugMode(state, { payload }: PayloadAction<boolean>) {
      state.debugMode = payload;
    },
    noteFlagChange(state) {
      state.flagChanges += 1;
    },
  },
});

export const { setDebugMode, noteFlagChange } = debugSlice.actions;
export const useDebugMode = () => useAppSelector(state => state.debug.debugMode);
/**
 * A component calls this for the new render that a higher count causes; the number itself carries
 * no meaning.
 */
export const useFlagChanges = () => useAppSelector(state => state.debug.flagChanges);
