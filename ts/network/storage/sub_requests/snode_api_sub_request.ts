import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';

/** The most requests that nodes accept in one call. */
export const MAX_SUBREQUESTS_COUNT = 20;

/** The destination of requests that any node can answer. */
export const NO_DESTINATION = '<none>';

type SubRequestMethod =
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

/** A request in the form in which it is sent. */
export interface BuiltSnodeSubRequest {
  method: SubRequestMethod;
  params: object;
}

/** One of the requests that are sent to a service node together. It can be built and sent several times. */
export abstract class SnodeAPISubRequest<Method extends SubRequestMethod = SubRequestMethod> {
  /** The account or group whose swarm gets the request. */
  abstract readonly destination: string;

  constructor(readonly method: Method) {}

  /** Returns the request as it is sent, with a new signature if it needs one. */
  abstract build(): Promise<BuiltSnodeSubRequest>;

  abstract loggingId(): string;

  /** In a batch, requests with lower numbers must come first. */
  requestOrder(): number {
    return 0;
  }
}

/** Throws for an empty list, for which a node would refuse the whole call. */
export function refuseEmptyList(hashes: string[], kind: string, groupPk?: string): void {
  if (hashes.length === 0) {
    const message = `${kind} given empty list of messageHashes`;
    log.warn(groupPk ? `${message} for ${ed25519Str(groupPk)}` : message);
    throw new Error(message);
  }
}
