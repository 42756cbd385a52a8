/**
 * Texts that the callers of network operations recognise, since an error's class is lost on the way through a
 * retry loop.
 */

/** The target no longer serves the key; the swarm cache is up to date again. */
export const ERROR_421_HANDLED_RETRY_REQUEST =
  '421 handled. Retry this request with a new targetNode';

/** The machine has no route to the network. */
export const ERROR_CODE_NO_CONNECT = 'ENETUNREACH: No network connection.';

export const CLOCK_OUT_OF_SYNC_MESSAGE_ERROR =
  'Your clock is out of sync with the network. Check your clock.';

/** Starts an answer in which a relay names, by its Ed25519 key, the node that it could not reach. */
export const NEXT_NODE_NOT_FOUND_PREFIX = 'Next node not found: ';

/** The whole answer of a node whose own server failed. */
export const TAVREL_SERVER_ERROR = 'Tavrel Server error';

/** Stands for the status when there was no answer, or one without a status. */
export const STATUS_NO_STATUS = 8888;

export function buildErrorMessageWithFailedCode(prefix: string, code: number, suffix: string) {
  return `${prefix}: ${code} ${suffix}`;
}

/** A server has answered that it will not do it. */
export function wasRefused(error: Error) {
  return /: 4\d\d\b/.test(error.message);
}

export function was404Error(error: Error) {
  return error.message.includes(': 404 ');
}
