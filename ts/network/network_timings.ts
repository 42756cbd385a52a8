/** Time-outs and pauses in milliseconds. Tests on a local network set shorter ones. */
export const networkTimings = {
  /**
   * Time-outs for one answer. They count from the last part that has arrived. The first one also allows for
   * opening a connection whose packets take a second each way.
   */
  seedTimeout: 15_000,
  guardTestTimeout: 10_000,
  nodeRequestTimeout: 10_000,
  /** For fetching the new messages of a swarm. */
  retrieveTimeout: 10_000,
  /** For uploads and downloads of files. */
  fileTimeout: 30_000,
  /**
   * The time-out for uploading a profile picture with all its retries, because the user waits for it. Longer
   * than `fileTimeout`, so that the upload is tried again if a node of the onion path does not answer.
   */
  pictureTimeout: 45_000,
  /** For several requests that a node runs together, such as an upload of changed configuration. */
  batchTimeout: 6000,
  /** Requests wait at most this long for new onion paths, counted from when their construction began. */
  pathBuildPatience: 18_000,
  /** Requests wait at least this long for new onion paths, even if the computer seems to be offline. */
  offlinePatience: 3000,
  /**
   * The time-out for an action with all its retries while the user waits for its result. Long enough to ask a
   * second node if the first one never answers.
   */
  actionPatience: 12_000,
  /** The same for creating, leaving and deleting a group. A failure is more annoying there than waiting. */
  groupPatience: 30_000,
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
