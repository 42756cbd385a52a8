/*
 * Keeps the current onion paths and whether we are online, and offers selectors and a hook to read
 * them. Each action replaces its value as a whole. Whatever concerns the first path goes through
 * one helper, which gives an empty path if there is none, so its length is then 0.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { ShownPath } from '../../shared/events';
import { useAppSelector } from '../hooks';
import type { InboxState } from '../store';

interface OnionPathState {
  snodePaths: ShownPath[];
  isOnline: boolean;
}

export const initialOnionPathState: OnionPathState = { snodePaths: [], isOnline: false };

/**
 * Shared, because a new empty array at each call would look like a change to useFirstOnionPath and
 * draw its component again.
 */
const NO_PATH: ShownPath = [];

export const onionPathSlice = createSlice({
  name: 'onionPaths',
  initialState: initialOnionPathState,
  reducers: {
    updateOnionPaths(state, { payload }: PayloadAction<ShownPath[]>) {
      state.snodePaths = payload;
    },
    updateIsOnline(state, { payload }: PayloadAction<boolean>) {
      state.isOnline = payload;
    },
  },
});

export const { updateOnionPaths, updateIsOnline } = onionPathSlice.actions;

export const getOnionPathsCount = (state: InboxState) => state.onionPaths.snodePaths.length;
export const getFirstOnionPathLength = (state: InboxState) => getFirstPath(state).length;
export const getIsOnline = (state: InboxState) => state.onionPaths.isOnline;
export const useFirstOnionPath = () => useAppSelector(getFirstPath);

function getFirstPath(state: InboxState): ShownPath {
  return state.onionPaths.snodePaths[0] ?? NO_PATH;
}
