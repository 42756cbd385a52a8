/** The errors of network requests. Callers recognise most of them by their text. */

/** The asked node no longer belongs to the swarm. The cached list of the swarm's nodes has been cleared. */
export const ERROR_421_HANDLED_RETRY_REQUEST =
  '421 handled. Retry this request with a new targetNode';

/** The computer has no network connection. */
export const ERROR_CODE_NO_CONNECT = 'ENETUNREACH: No network connection.';

/** The text of the error for a server or node that has not answered in time. The runtime uses the same text. */
export const TOOK_TOO_LONG = 'The request took too long';

export const CLOCK_OUT_OF_SYNC_MESSAGE_ERROR =
  'Your clock is out of sync with the network. Check your clock.';

/** If a relay cannot reach the next node, it answers with this text and the Ed25519 key of that node. */
export const NEXT_NODE_NOT_FOUND_PREFIX = 'Next node not found: ';

/** A node that has an internal error answers with exactly this text. */
export const TAVREL_SERVER_ERROR = 'Tavrel Server error';

/** A server has sent more than we accept. Don't ask again, because that would download all of it again. */
export class AnswerTooLongError extends Error {
  constructor(mostBytes: number) {
    super(`The answer has more than ${mostBytes} bytes`);
  }
}

/** The status that we use if there is no answer, or an answer without a status. */
export const STATUS_NO_STATUS = 8888;

export function buildErrorMessageWithFailedCode(prefix: string, code: number, suffix: string) {
  return `${prefix}: ${code} ${suffix}`;
}

/**
 * Returns true if a server has refused the request for good. The statuses 408 and 429 only mean that it is
 * busy.
 */
export function wasRefused(error: Error) {
  return /: 4(?!08|29)\d\d\b/.test(error.message);
}

/** Returns true if a server or node has not answered in time. */
export function hasTimedOut(error: unknown) {
  return error instanceof Error && error.message === TOOK_TOO_LONG;
}

export function was404Error(error: Error) {
  return error.message.includes(': 404 ');
}

/** Returns true if fetching a file again is useless: the server doesn't have it, or it is too large. */
export function isFileUnavailable(error: Error) {
  return was404Error(error) || error instanceof AnswerTooLongError;
}
