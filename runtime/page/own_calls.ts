/*
 * Sends typed messages through the shared peer, with the contract tying each name to its
 * arguments; calls return a promise, notices return nothing.
 */
import type { Answer, Arguments, Name } from '../channel/contract';
import type { OwnContract } from '../channel/own_contract';
import { peer } from './connect';

/** Calls one of the runtime's own functions in the main process. */
export function callRuntime<N extends Name<OwnContract['pageCalls']>>(
  name: N,
  ...args: Arguments<OwnContract['pageCalls'][N]>
): Promise<Answer<OwnContract['pageCalls'][N]>> {
  // The cast only informs the compiler; nothing here checks the answer's shape at run time.
  return peer.call(name, args) as Promise<Answer<OwnContract['pageCalls'][N]>>;
}

export function notifyRuntime<N extends Name<OwnContract['pageNotices']>>(
  name: N,
  ...args: Arguments<OwnContract['pageNotices'][N]>
): void {
  peer.notify(name, args);
}
