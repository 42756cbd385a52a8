/** How payments end, and in which words. Nothing of the wallet ever throws. */

export const OFFLINE = "Couldn't connect. Check your internet and try again.";
export const UNAVAILABLE = "Naira payments aren't available right now. Please try again later.";
export const BUSY = 'Network busy, try again';

export interface NairaFailure {
  ok: false;
  error: string;
  /** a request to the account service got no answer */
  offline: boolean;
  /** the money may still arrive, so that nobody must pay again */
  pending?: true;
  /** asked again, the service may say something else */
  isTemporary?: true;
  /** there is no sign-in, or it has run out */
  needsSignIn?: true;
}

export type NairaResult<Value> = { ok: true; value: Value } | NairaFailure;

export const PENDING: NairaFailure = {
  ok: false,
  error: 'Sent — still confirming. Check your transactions before trying again.',
  offline: false,
  pending: true,
};

export function succeed<Value>(value: Value): NairaResult<Value> {
  return { ok: true, value };
}

/** For the forms, which ask again as long as this holds. */
export function isTemporary(result: NairaResult<unknown>): boolean {
  return !result.ok && Boolean(result.isTemporary);
}

export function needsSignIn(result: NairaResult<unknown> | undefined): boolean {
  return result?.ok === false && Boolean(result.needsSignIn);
}

export function fail(error: string, offline = false): NairaFailure {
  return { ok: false, error, offline };
}

/** What servers and the chain say, in words for people. */
export function neutral(error: string): string {
  if (/revert/i.test(error)) return "The transfer didn't go through";
  const isTechnical = /0x[0-9a-f]{6}|zeltox|gas|nonce|network fee|insufficient funds|rpc|evm/i.test(
    error,
  );
  return isTechnical ? BUSY : error.replaceAll('NGN', '₦');
}
