/**
 * The results of the wallet's functions, with texts for the user. The wallet returns failures and never
 * throws.
 */

export const OFFLINE = "Couldn't connect. Check your internet and try again.";
export const UNAVAILABLE = "Naira payments aren't available right now. Please try again later.";
export const BUSY = 'Network busy, try again';

export interface NairaFailure {
  ok: false;
  error: string;
  /** True if a server did not answer. */
  offline: boolean;
  /** Set if the money may still arrive. The user must not pay again. */
  pending?: true;
  /** Set if nothing was paid because an equal payment is still open. */
  isRepeated?: true;
  /** Set if the same request may succeed later. */
  isTemporary?: true;
  /** Set if the user is signed out, or the session has expired. */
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

/** Returns true if the same request may succeed later. Forms then repeat it. */
export function isTemporary(result: NairaResult<unknown>): boolean {
  return !result.ok && Boolean(result.isTemporary);
}

export function needsSignIn(result: NairaResult<unknown> | undefined): boolean {
  return result?.ok === false && Boolean(result.needsSignIn);
}

export function fail(error: string, offline = false): NairaFailure {
  return { ok: false, error, offline };
}

/** Turns an error text of a server or the chain into a text for the user. */
export function neutral(error: string): string {
  if (/revert/i.test(error)) return "The transfer didn't go through";
  const isTechnical = /0x[0-9a-f]{6}|zeltox|gas|nonce|network fee|insufficient funds|rpc|evm/i.test(
    error,
  );
  return isTechnical ? BUSY : error.replaceAll('NGN', '₦');
}
