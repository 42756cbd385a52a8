import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** When the flags of features were last looked at, in milliseconds. */
export const initialReleasedFeaturesState = { refreshedAt: Date.now() };

export const releasedFeaturesSlice = createSlice({
  name: 'releasedFeatures',
  initialState: initialReleasedFeaturesState,
  reducers: {
    updateReleasedFeatures(_, { payload }: PayloadAction<{ refreshedAt: number }>) {
      return payload;
    },
  },
});

export const { updateReleasedFeatures } = releasedFeaturesSlice.actions;
