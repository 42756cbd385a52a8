/** In milliseconds. Whoever works on a network of this machine alone may set shorter ones. */
export const networkTimings = {
  /** for one answer */
  seedTimeout: 5000,
  guardTestTimeout: 10_000,
  nodeRequestTimeout: 10_000,
  /** how long a request waits for paths that are being built, from the beginning of that */
  pathBuildPatience: 18_000,
  /** before the first retry */
  seedRetryPause: 1000,
  pathBuildRetryPause: 1000,
  poolRefreshRetryPause: 1000,
  swarmRetryPause: 100,
  serverRetryPause: 100,
  serverOutagePause: 1000,
};
