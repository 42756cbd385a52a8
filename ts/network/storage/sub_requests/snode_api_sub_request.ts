/** What all requests to storage servers have in common. */
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';

/** Nodes refuse a call with more. */
export const MAX_SUBREQUESTS_COUNT = 20;

/** Stands for the swarm of a request that any node answers. */
export const NO_DESTINATION = '<none>';

export type SubRequestMethod =
  | 'retrieve'
  | 'store'
  | 'delete'
  | 'delete_all'
  | 'expire'
  | 'get_expiries'
  | 'revoke_subaccount'
  | 'unrevoke_subaccount'
  | 'get_swarm'
  | 'info'
  | 'tavreld_request';

/** As it goes out: the members of `params` keep their order. */
export interface BuiltSnodeSubRequest {
  method: SubRequestMethod;
  params: object;
}

/** One request of a call to a storage server. Building does not change it, so it can go out again. */
export abstract class SnodeAPISubRequest<Method extends SubRequestMethod = SubRequestMethod> {
  /** the account or group whose swarm has to get it */
  abstract readonly destination: string;

  constructor(readonly method: Method) {}

  /** Signs with the time of this moment. */
  abstract build(): Promise<BuiltSnodeSubRequest>;

  abstract loggingId(): string;

  /** Requests of one sequence stand in ascending order of it. */
  requestOrder(): number {
    return 0;
  }
}

/** A node would refuse the whole call, the other requests too. */
export function refuseEmptyList(hashes: string[], kind: string, groupPk?: string): void {
  if (hashes.length === 0) {
    const message = `${kind} given empty list of messageHashes`;
    log.warn(groupPk ? `${message} for ${ed25519Str(groupPk)}` : message);
    throw new Error(message);
  }
}
