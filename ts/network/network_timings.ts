/** Time-outs and pauses in milliseconds. Tests on a local network set shorter ones. */
export const networkTimings = {
  /** Time-outs for one answer. */
  seedTimeout: 5000,
  guardTestTimeout: 10_000,
  nodeRequestTimeout: 10_000,
  /** How long requests wait for a running build of paths, counted from its start. */
  pathBuildPatience: 18_000,
  /** How long requests wait for a running build of paths while there is no network. */
  offlinePatience: 3000,
  /** How long the user waits in front of a dialog for a deletion, with all its retries. */
  deletionPatience: 12_000,
  /** Pauses before the first retry. */
  seedRetryPause: 1000,
  pathBuildRetryPause: 1000,
  poolRefreshRetryPause: 1000,
  swarmRetryPause: 100,
  serverRetryPause: 100,
  serverOutagePause: 1000,
  /** The first pause before we try again to join a community that our other devices have joined. */
  communityJoinPause: 60_000,
};
