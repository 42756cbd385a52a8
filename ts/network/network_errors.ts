/** The errors of network requests. */

/** The asked node no longer belongs to the swarm. The cached list of the swarm's nodes has been cleared. */
export const ERROR_421_HANDLED_RETRY_REQUEST =
  '421 handled. Retry this request with a new targetNode';

/** The computer has no network connection. */
export const ERROR_CODE_NO_CONNECT = 'ENETUNREACH: No network connection.';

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

/** A server, or a node on the way to it, has answered with a status that means failure. */
export class StatusError extends Error {
  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message);
  }
}

/** A server has answered that it does not have what was requested. */
export class MissingOnServerError extends StatusError {
  constructor(message: string) {
    super(message, 404);
  }
}

/**
 * Returns true if the request was refused for good. The statuses 408 and 429 only mean that the server is
 * busy.
 */
export function wasRefused(error: Error) {
  if (!(error instanceof StatusError)) return false;
  const { status } = error;
  return status >= 400 && status < 500 && status !== 408 && status !== 429;
}

/** Returns true if a server or node has not answered in time. The runtime's errors have the same name. */
export function hasTimedOut(error: unknown) {
  return error instanceof Error && error.name === 'TimeoutError';
}

export function was404Error(error: Error) {
  return error instanceof MissingOnServerError;
}

/** Returns true if fetching a file again is useless: the server doesn't have it, or it is too large. */
export function isFileUnavailable(error: Error) {
  return was404Error(error) || error instanceof AnswerTooLongError;
}
