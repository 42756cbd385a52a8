/** Sends requests to the account service, directly by HTTPS instead of through onion paths. */
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { FetchDestination, insecureNodeFetch } from '../insecure_node_fetch';
import { DudizUZ } from '../network_settings';
import { NetworkTime } from '../storage/network_time';
import { learnServiceTime } from './service_time';

export const OFFLINE = "Couldn't reach Zelto App. Check your connection.";
export const TOO_MANY_REQUESTS = 'Too many requests. Wait a moment and try again.';

const TIMEOUT = 30 * DURATION.SECONDS;

type Body = Record<string, unknown>;

export interface ServiceAnswer {
  status: number;
  /** Null unless the answer is a JSON object. */
  body: Body | null;
}

export interface ServiceRequest {
  method: 'GET' | 'POST';
  path: string;
  body?: Body;
  /** The token of the signed-in account. */
  token?: string;
}

/**
 * Sends a request and parses the answer as JSON. Rejects if the service does not answer, or if something else
 * answers in its place.
 */
export async function json(request: ServiceRequest): Promise<ServiceAnswer> {
  const { status, text } = await requestService(request, TIMEOUT);
  const answer = { status, body: parseRecord(text) };
  if (!isFromService(answer)) {
    throw new Error(`The answer with status ${status} is not from the account service`);
  }
  // If the service gives no reason for this refusal, add one. Callers would otherwise report a wrong password.
  if (status === 429) answer.body = { ...answer.body, detail: detail(answer, TOO_MANY_REQUESTS) };
  return answer;
}

/**
 * Returns false for the login page of a public Wi-Fi and for the error page of a failing server. Otherwise
 * they would be mistaken for a refusal, such as a wrong password.
 */
function isFromService(answer: ServiceAnswer): boolean {
  return answer.status < 500
    ? answer.status !== 200 || answer.body !== null
    : detail(answer, '') !== '';
}

/** Sends a request and returns the answer as text. Rejects if the service does not answer. */
export async function requestService(
  { method, path, body, token }: ServiceRequest,
  timeoutMs: number,
): Promise<{ status: number; text: string }> {
  const headers: Record<string, string> = { 'Content-Type': 'application/json' };
  if (token) headers.Authorization = `Bearer ${token}`;
  const { jumps } = NetworkTime.readClock();
  const answer = await insecureNodeFetch({
    url: DudizUZ.ACCOUNT_SERVICE_ORIGIN + path,
    fetchOptions: {
      method,
      headers,
      body: body && JSON.stringify(body),
      timeoutMs,
    },
    destination: FetchDestination.PUBLIC,
    caller: 'accountService',
  });
  learnServiceTime(answer.headers.get('Date'), jumps);
  return { status: answer.status, text: await answer.text() };
}

/** Like `json`, but logs the failure and returns null if the service does not answer. */
export async function safeJson(request: ServiceRequest): Promise<ServiceAnswer | null> {
  try {
    return await json(request);
  } catch (error) {
    const url = DudizUZ.ACCOUNT_SERVICE_ORIGIN + request.path;
    const reason = error instanceof Error ? error.message : String(error);
    log.warn(`[zeltoAccount] ${request.method} ${url} failed: ${reason}`);
    return null;
  }
}

/** Returns the service's reason for a refusal, or `fallback` if it sends none. */
export function detail({ body }: ServiceAnswer, fallback: string): string {
  return readText(body, 'detail') ?? readText(body, 'error') ?? fallback;
}

export function readText(body: Body | null, field: string): string | undefined {
  const value = body?.[field];
  return typeof value === 'string' && value ? value : undefined;
}

export function parseRecord(text: string): Body | null {
  try {
    const value: unknown = JSON.parse(text);
    return value && typeof value === 'object' && !Array.isArray(value) ? (value as Body) : null;
  } catch {
    return null;
  }
}
