/**
 * The plain HTTP request under all traffic. It checks no certificates by itself: that is up to the TLS
 * profile that the caller names. What it learns on the way is whether the network can be reached.
 */
import { FILESIZE } from '../util/constants';
import { getFeatureFlag } from '../util/feature_flags';
import { logDebugWithCat } from '../util/log_with_category';
import { log } from '../util/logger';
import { ERROR_CODE_NO_CONNECT } from './network_errors';
import { publishIsOnline } from './onions/network_status';
import { type HttpAnswer, type RequestOptions, sendHttpRequest } from './page_http';

/** Whom a request is for. With an onion request, the machine that answers is always the guard node. */
export enum FetchDestination {
  SERVICE_NODE = 1,
  SEED_NODE = 2,
  VESSA_SERVER = 3,
  TOLVAN = 4,
  /** Anyone outside the network, so the answer says nothing about the network. */
  PUBLIC = 5,
}

/** The system has no route to the network. */
export enum NodeFetchErrorCode {
  ENETUNREACH = 'ENETUNREACH',
  EHOSTUNREACH = 'EHOSTUNREACH',
}

/** The same for all clients of the network, so that nodes cannot tell them apart. */
export const nodeRequestHeaders = { 'User-Agent': 'WhatsApp', 'Accept-Language': 'en-us' };

/** Three times the largest file. Whoever answers without an end would fill the memory. */
const MOST_BODY_BYTES = 32 * FILESIZE.MB;

export type FetchOptions = RequestOptions & {
  /** Reading a body with more bytes fails. */
  size?: number;
};

export interface NodeRequest {
  url: string;
  fetchOptions: FetchOptions;
  destination: FetchDestination;
  /** for the log */
  caller: string;
}

/** Gives the answer whatever its status. Failures of the connection are passed on, with their `code`. */
export async function insecureNodeFetch(request: NodeRequest): Promise<HttpAnswer> {
  const { url, fetchOptions, destination, caller } = request;
  const { size = MOST_BODY_BYTES, ...options } = fetchOptions;
  const shouldLog = getFeatureFlag('debugInsecureNodeFetch');
  logDebugWithCat('insecureNodeFetch', 'request:', shouldLog, {
    url,
    method: options.method,
    timeout: options.timeoutMs,
    caller,
    destination: `${FetchDestination[destination]} (${destination})`,
  });
  try {
    // a redirect would let any node make us ask whomever it likes, the user's own router included
    const redirect = destination === FetchDestination.PUBLIC ? options.redirect : 'manual';
    const answer = await sendHttpRequest(url, { ...options, redirect });
    if (answer.ok && destination !== FetchDestination.PUBLIC) setIsOnlineIfDifferent(true);
    const { status, statusText, ok } = answer;
    logDebugWithCat('insecureNodeFetch', 'response:', shouldLog, { status, statusText, ok });
    return limitBody(answer, size);
  } catch (error) {
    if (hasNoRoute(error)) setIsOnlineIfDifferent(false);
    // the message can name the host, which only people outside the network would mind
    const isPrivate = destination === FetchDestination.PUBLIC;
    const { code = 'no connection' } = error as { code?: string };
    log.error('insecureNodeFetch', caller, isPrivate ? code : String(error));
    throw error;
  }
}

export function setIsOnlineIfDifferent(isOnline: boolean): void {
  const isNews = publishIsOnline(isOnline);
  logDebugWithCat(
    '',
    `Setting isOnline to ${isOnline}`,
    isNews && getFeatureFlag('debugOnlineState'),
  );
}

function hasNoRoute(error: unknown): boolean {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return (
    globalThis.navigator?.onLine === false ||
    message === ERROR_CODE_NO_CONNECT ||
    Object.values<unknown>(NodeFetchErrorCode).includes(code)
  );
}

function limitBody(answer: HttpAnswer, mostBytes: number): HttpAnswer {
  let left = mostBytes;
  const body = answer.body.pipeThrough(
    new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
      transform(part, controller) {
        left -= part.length;
        if (left < 0) throw new RangeError(`The answer has more than ${mostBytes} bytes`);
        controller.enqueue(part);
      },
    }),
  );
  return Object.create(answer, { body: { value: body } });
}
