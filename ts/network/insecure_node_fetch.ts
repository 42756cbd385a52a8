/**
 * Sends the HTTP requests of all network code. Also finds out from their answers and failures whether this
 * computer is online.
 */
import { DURATION, FILESIZE } from '../util/constants';
import { getFeatureFlag } from '../util/feature_flags';
import { logDebugWithCat } from '../util/log_with_category';
import { log } from '../util/logger';
import { getAnswerPatience, measureDelay, measureSpeed } from './connection_speed';
import { AnswerTooLongError, ERROR_CODE_NO_CONNECT } from './network_errors';
import { confirmOutage, publishIsOnline } from './onions/network_status';
import { type HttpAnswer, type RequestOptions, sendHttpRequest } from './page_http';
import { startProgressTimeout } from './progress_timeout';

/**
 * The kind of server that a request is for. For an onion request this is the final destination, not the guard
 * node that answers.
 */
export enum FetchDestination {
  SERVICE_NODE = 1,
  SEED_NODE = 2,
  VESSA_SERVER = 3,
  TOLVAN = 4,
  /** Other hosts on the internet. Their answers do not show whether the service nodes can be reached. */
  PUBLIC = 5,
}

/** The operating system's error codes for an unreachable network or host. */
export enum NodeFetchErrorCode {
  ENETUNREACH = 'ENETUNREACH',
  EHOSTUNREACH = 'EHOSTUNREACH',
}

/** All clients send the same headers, so that nodes cannot tell them apart. */
export const nodeRequestHeaders = { 'User-Agent': 'WhatsApp', 'Accept-Language': 'en-us' };

/** Three times the largest file. Protects the memory from endless answers. */
const MOST_BODY_BYTES = 32 * FILESIZE.MB;

/** How long an answer may take in all, even if it is still arriving. Servers send files, nodes don't. */
const LONGEST_ANSWER = { fromServer: 10 * DURATION.MINUTES, fromNode: DURATION.MINUTES };

export type FetchOptions = RequestOptions & {
  /** The largest accepted answer in bytes. Reading a longer one throws. */
  size?: number;
};

/**
 * True if requests succeed although the system reports that there is no network. Some systems always report
 * this, for example with certain VPNs.
 */
let isReportWrong = false;

interface NodeRequest {
  url: string;
  fetchOptions: FetchOptions;
  destination: FetchDestination;
  /** Identifies the request in log lines. */
  caller: string;
}

/**
 * Sends a request. Also resolves if the server answers with an error status. Rejects if the connection fails,
 * with the system's error `code`.
 */
export async function insecureNodeFetch(request: NodeRequest): Promise<HttpAnswer> {
  const { url, fetchOptions, destination, caller } = request;
  const { size = MOST_BODY_BYTES, ...options } = fetchOptions;
  const timer = startTimer(request);
  const shouldLog = getFeatureFlag('debugInsecureNodeFetch');
  logDebugWithCat('insecureNodeFetch', 'request:', shouldLog, {
    url,
    method: options.method,
    timeout: options.timeoutMs,
    caller,
    destination: `${FetchDestination[destination]} (${destination})`,
  });
  try {
    // Don't follow redirects of nodes: a malicious node could redirect us to any host, such as the user's
    // router.
    const redirect = destination === FetchDestination.PUBLIC ? options.redirect : 'manual';
    const start = performance.now();
    const answer = await sendHttpRequest(url, { ...options, redirect, ...timer?.options });
    measureDelay(performance.now() - start);
    if (answer.ok && destination !== FetchDestination.PUBLIC) {
      await throwIfWebPage(answer);
      setIsOnlineIfDifferent(true);
      isReportWrong = isReportedOffline();
    }
    const { status, statusText, ok } = answer;
    logDebugWithCat('insecureNodeFetch', 'response:', shouldLog, { status, statusText, ok });
    return readBody(answer, size, timer);
  } catch (error) {
    timer?.stop();
    if (hasNoRoute(error)) setIsOnlineIfDifferent(false, !canBeHostsFault(error, destination));
    else if (destination === FetchDestination.SEED_NODE) confirmOutage();
    // For public hosts, log only the error code. The error's text may contain the host name, which must stay
    // private.
    const isPrivate = destination === FetchDestination.PUBLIC;
    const { code = 'no connection' } = error as { code?: string };
    log.error('insecureNodeFetch', caller, isPrivate ? code : String(error));
    throw error;
  }
}

/** Returns undefined for public hosts. Their time-out applies to the whole request. */
function startTimer({ destination, fetchOptions }: NodeRequest) {
  const { timeoutMs, signal, body } = fetchOptions;
  if (destination === FetchDestination.PUBLIC || !timeoutMs) return undefined;
  const uploadedBytes = body instanceof Uint8Array ? body.length : 0;
  const timer = startProgressTimeout(timeoutMs, uploadedBytes);
  const signals = signal ? [signal, timer.signal] : [timer.signal];
  const isForServer =
    destination === FetchDestination.VESSA_SERVER || destination === FetchDestination.TOLVAN;
  const longestAnswer = isForServer ? LONGEST_ANSWER.fromServer : LONGEST_ANSWER.fromNode;
  const longestRequest = getAnswerPatience(timeoutMs, uploadedBytes) + longestAnswer;
  return { ...timer, options: { signal: AbortSignal.any(signals), timeoutMs: longestRequest } };
}

/**
 * Throws if a web page has answered. No node sends one, but a Wi-Fi network does until the user has signed in to
 * it.
 */
async function throwIfWebPage({ headers, body }: HttpAnswer): Promise<void> {
  if (!headers.get('content-type')?.startsWith('text/html')) return;
  await body.cancel();
  const error = new Error('A web page has answered instead of the host');
  throw Object.assign(error, { code: NodeFetchErrorCode.EHOSTUNREACH });
}

export function setIsOnlineIfDifferent(isOnline: boolean, isSure = true): void {
  const isNews = publishIsOnline(isOnline, isSure);
  logDebugWithCat(
    '',
    `Setting isOnline to ${isOnline}`,
    isNews && getFeatureFlag('debugOnlineState'),
  );
}

/** Returns true if this computer has no network. Then a failed request is not the node's fault. */
export function isComputerOffline(): boolean {
  return isReportedOffline() && !isReportWrong;
}

function isReportedOffline(): boolean {
  return globalThis.navigator?.onLine === false;
}

function hasNoRoute(error: unknown): boolean {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return (
    isComputerOffline() ||
    message === ERROR_CODE_NO_CONNECT ||
    Object.values<unknown>(NodeFetchErrorCode).includes(code)
  );
}

/**
 * Returns true if the error does not prove that we are offline. The host may be switched off, or may have
 * only an IPv6 address, which we can't reach.
 */
function canBeHostsFault(error: unknown, destination: FetchDestination): boolean {
  if (isComputerOffline()) return false;
  const { code } = (error ?? {}) as { code?: unknown };
  return destination === FetchDestination.PUBLIC || code === NodeFetchErrorCode.EHOSTUNREACH;
}

/** Ends the answer if it is too long, and measures how fast it arrives. */
function readBody(
  answer: HttpAnswer,
  mostBytes: number,
  timer: ReturnType<typeof startTimer>,
): HttpAnswer {
  timer?.restart();
  let left = mostBytes;
  let first: { left: number; at: number } | undefined;
  const body = answer.body.pipeThrough(
    new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
      transform(part, controller) {
        timer?.restart();
        left -= part.length;
        first ??= { left, at: performance.now() };
        if (left < 0) throw new AnswerTooLongError(mostBytes);
        controller.enqueue(part);
      },
      flush() {
        timer?.stop();
        if (first) measureSpeed(first.left - left, performance.now() - first.at);
      },
    }),
  );
  return Object.create(answer, { body: { value: body } });
}
