/** Sends the wallet's requests to the account service. */
import {
  requestService,
  type ServiceRequest,
  TOO_MANY_REQUESTS,
} from '../../network/account_service/requests';
import { markAsExpired, zeltoAccount } from '../../network/account_service/stored_sign_in';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import {
  fail,
  type NairaFailure,
  type NairaResult,
  neutral,
  OFFLINE,
  succeed,
  UNAVAILABLE,
} from './naira_result';

export const REQUEST_PATIENCE = 20 * DURATION.SECONDS;

/** An unchecked JSON object or array. */
export type Body = Record<string, unknown>;

/** `isRefusal` is set if the service refuses the request itself, so that repeating it is useless. */
type Answer = { ok: true; value: Body } | (NairaFailure & { isRefusal?: true });

export const SIGNED_OUT: NairaFailure = { ...fail('Sign in to continue'), needsSignIn: true };

export async function api(
  method: ServiceRequest['method'],
  path: string,
  body?: Body,
  withToken = true,
): Promise<Answer> {
  const token = withToken ? zeltoAccount()?.token : undefined;
  if (withToken && !token) return SIGNED_OUT;
  let answer: { status: number; text: string };
  try {
    answer = await requestService({ method, path, body, token }, REQUEST_PATIENCE);
  } catch {
    return { ...fail(OFFLINE, true), isTemporary: true };
  }
  const { status } = answer;
  const value = parse(answer.text);
  if (status >= 200 && status < 300 && value) return succeed(value);
  if (status === 401) {
    if (token) {
      await markAsExpired(token).catch(error =>
        log.error('[payments] could not mark the sign-in as expired:', error),
      );
    }
    return { ...fail('Your session has expired. Sign in again.'), needsSignIn: true };
  }
  if (status === 429) return { ...fail(TOO_MANY_REQUESTS), isTemporary: true };
  const isRefusal = status >= 400 && status < 500 && status !== 404 && status !== 405;
  if (!isRefusal) return { ...fail(UNAVAILABLE), isTemporary: true };
  const error = typeof value?.error === 'string' && value.error;
  return { ...fail(error ? neutral(error) : UNAVAILABLE), isRefusal };
}

/**
 * Returns the list in an answer, or null if there is none. The answer may be the list itself, or an object
 * that has the list in one of the fields `names`.
 */
export function readList(answer: NairaResult<Body>, ...names: string[]): Body[] | null {
  if (!answer.ok) return null;
  const list = [answer.value, ...names.map(name => answer.value[name])].find(Array.isArray);
  return list?.filter(item => item && typeof item === 'object') ?? null;
}

export function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}

function parse(text: string): Body | null {
  if (!/^\s*[{[]/.test(text)) return null;
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
