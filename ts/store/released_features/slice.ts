/*
 * Holds the time of the last check for released features, and offers a thunk that deletes the
 * stored record of a notice. The two are independent: the thunk works on `Storage`, and no reducer
 * here handles its actions.
 */
import { createAsyncThunk, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { Storage } from '../../data/storage';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';

const NOTICE_ITEM = 'releaseNotification-useVESS101';

/** When the feature flags were last checked, in milliseconds. */
export const initialReleasedFeaturesState = { refreshedAt: Date.now() };

/** Makes the notices of new features appear again. */
export const resetExperiments = createAsyncThunk('releasedFeatures/resetExperiments', async () => {
  // If this fails, the thunk is rejected, and neither the toast nor the log entry reports success.
  await Storage.remove(NOTICE_ITEM);
  ToastUtils.pushToastInfo('releasedFeatures/resetExperiments', 'Reset experiments!');
  log.info('[releasedFeatures/resetExperiments] fulfilled');
});

export const releasedFeaturesSlice = createSlice({
  name: 'releasedFeatures',
  initialState: initialReleasedFeaturesState,
  reducers: {
    updateReleasedFeatures(_, { payload }: PayloadAction<{ refreshedAt: number }>) {
      // The payload replaces the whole state, so a field added to the state must also be in the
      // payload.
      return payload;
    },
  },
});

export const { updateReleasedFeatures } = releasedFeaturesSlice.actions;
