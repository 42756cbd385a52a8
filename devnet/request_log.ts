/** Logs the requests to the network for tests. */

const KEPT = 10_000;

export interface LoggedRequest {
  /** Ed25519 key of the node, host name of the server, or "seed" */
  at: string;
  /** "relay", a storage call such as "batch", or such as "GET /info" */
  what: string;
  /** for a relay the node or host that comes next */
  to?: string;
  /** whether a node was asked without any relay */
  isDirect?: boolean;
  /** the sub-requests of a storage call, without the data to store */
  requests?: { method: string; params: Record<string, unknown> }[];
  /** of the answer; absent while there is none */
  status?: number;
}

/** Only the newest requests are kept: a network may run for weeks. */
export function logRequest(log: LoggedRequest[], request: LoggedRequest): LoggedRequest {
  if (log.length >= 2 * KEPT) log.splice(0, KEPT);
  log.push(request);
  return request;
}
