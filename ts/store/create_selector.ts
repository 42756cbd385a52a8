/** Memoised selectors. One that takes an id keeps a result for each. */
import { createSelectorCreator, weakMapMemoize } from '@reduxjs/toolkit';
import { isDebugMode } from '../util/env_vars';

const frequency = isDebugMode() ? 'always' : 'once';

export const createSelector = createSelectorCreator({
  memoize: weakMapMemoize,
  devModeChecks: { inputStabilityCheck: frequency, identityFunctionCheck: frequency },
});
