/** Logs the requests to the network for tests. */

const KEPT = 10_000;

export interface LoggedRequest {
  /** Ed25519 key of the node, host name of the server, or "seed" */
  at: string;
  /** the kind of request: "relay", a storage call such as "batch", or an HTTP request such as "GET /info" */
  what: string;
  /** the next node or host, if this node is a relay */
  to?: string;
  /** true if a client sent the request directly, without a relay */
  isDirect?: boolean;
  /** the sub-requests of a storage call, without the data to store */
  requests?: { method: string; params: Record<string, unknown> }[];
  /** the status of the answer, once there is one */
  status?: number;
}

/** Adds a request to the log. Deletes old ones, since a network may run for weeks. */
export function logRequest(log: LoggedRequest[], request: LoggedRequest): LoggedRequest {
  if (log.length >= 2 * KEPT) log.splice(0, KEPT);
  log.push(request);
  return request;
}
