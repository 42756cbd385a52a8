/** Creates memoised selectors. A selector with an id as argument caches a result for each id. */
import { createSelectorCreator, weakMapMemoize } from '@reduxjs/toolkit';
import { isDebugMode } from '../util/env_vars';

const frequency = isDebugMode() ? 'always' : 'once';

export const createSelector = createSelectorCreator({
  memoize: weakMapMemoize,
  devModeChecks: { inputStabilityCheck: frequency, identityFunctionCheck: frequency },
});
