/** In milliseconds. Whoever works on a network of this machine alone may set shorter ones. */
export const networkTimings = {
  /** for one answer */
  seedTimeout: 5000,
  guardTestTimeout: 10_000,
  nodeRequestTimeout: 10_000,
  /** before the first retry */
  seedRetryPause: 1000,
  pathBuildRetryPause: 1000,
  poolRefreshRetryPause: 1000,
  swarmRetryPause: 100,
  serverRetryPause: 100,
};
