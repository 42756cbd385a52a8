/** Answers the storage requests of a service node, which use JSON-RPC. */
import { z } from 'zod';
import { findSwarm, type NetworkNode } from '../context';
import { type Answer, BadRequest, JSON_TYPE, parseJson } from '../http';
import * as changes from './change_methods';
import * as messages from './message_methods';
import type { Method } from './method';
import * as network from './network_methods';
import { isAuthorised, type SignedParams } from './signatures';

const MOST_REQUESTS = 20;
/**
 * Applies in both directions, and a difference of exactly 60,000 still passes.
 */
const CLOCK_TOLERANCE_MS = 60_000;

/**
 * `runRequest` answers these only on a node of the owner's swarm and checks their timestamp. A
 * method that works on an owner's messages belongs here, not just in `METHODS`.
 */
const SWARM_METHODS: Record<string, Method> = {
  retrieve: messages.retrieve,
  store: messages.store,
  get_expiries: messages.getExpiries,
  delete: changes.deleteHashes,
  delete_all: changes.deleteAll,
  expire: changes.expire,
  revoke_subaccount: changes.revokeSubaccount,
  unrevoke_subaccount: changes.unrevokeSubaccount,
};
const METHODS: Record<string, Method> = {
  ...SWARM_METHODS,
  get_swarm: network.getSwarm,
  info: network.info,
  tavreld_request: network.chainRequest,
};

const request = z.object({
  method: z.string(),
  params: z.record(z.string(), z.unknown()).default({}),
});
const requests = z.array(request).min(1).max(MOST_REQUESTS);

export type Request = z.infer<typeof request>;

interface Result {
  code: number;
  body: object;
}

/** Parses a call. Returns the requests of a batch, or the call itself as the only request. */
export function readCall(text: string): { method: string; requests: Request[] } {
  // `data` is undefined when a schema does not match, so a malformed call and a bad list of
  // requests both end in the same error below.
  const call = request.safeParse(parseJson(text)).data;
  const list = requests.safeParse(call && isList(call.method) ? call.params.requests : [call]).data;
  if (!call || !list) throw new BadRequest(`a call has 1 to ${MOST_REQUESTS} requests`);
  return { method: call.method, requests: list };
}

/**
 * A single call passes its own code on as the HTTP status. A batch or sequence has status 200,
 * with the codes inside its results. `results[0]` exists because `readCall` accepts no empty list.
 */
export function answerCall(node: NetworkNode, method: string, requests: Request[]): Answer {
  const results: Result[] = [];
  for (const request of requests) {
    const result = answerRequest(node, request);
    results.push(result);
    // The failed result is kept: if the second of three requests gives 401, a sequence returns two
    // results, while a batch runs all three.
    if (method === 'sequence' && result.code !== 200) break;
  }
  const { code, body } = isList(method) ? { code: 200, body: { results } } : results[0];
  return { status: code, headers: JSON_TYPE, body: JSON.stringify(body) };
}

function isList(method: string): boolean {
  return method === 'batch' || method === 'sequence';
}

function answerRequest(node: NetworkNode, request: Request): Result {
  const { context } = node;
  const name = request.method;
  // One reading serves the answer's `t`, the timestamp check and the time of storing, so they
  // agree.
  const now = node.readClock(name);
  const { code, body } = runRequest(node, request, now);
  // The fault is taken only on success. Its changed body is spread after `t`, so it can replace
  // the time as well.
  const lie = code === 200 ? context.faults.take('change', node.key, [name]) : undefined;
  return { code, body: { t: now, ...(lie ? (lie.change(body) as object) : body) } };
}

/**
 * The order of the checks decides which code a client sees: parameters, simulated status, swarm,
 * timestamp, then signature. Nothing is stored or deleted before all have passed.
 */
function runRequest(
  node: NetworkNode,
  { method: name, params: given }: Request,
  now: number,
): Result {
  const { context } = node;
  // `hasOwn` keeps names such as `constructor` from finding inherited properties. A nested `batch`
  // is not in the table either, so it gets 400.
  const method = Object.hasOwn(METHODS, name) ? METHODS[name] : undefined;
  const parsed = method?.params.safeParse(given);
  if (!method || !parsed?.success) return fail(400, parsed?.error?.message ?? `no method ${name}`);
  // The parsed parameters include the defaults, so the signed text and `run` see the same values.
  const params = parsed.data as SignedParams & { timestamp?: number };

  const fault = context.faults.take('status', node.key, [name]);
  if (fault) return { code: fault.status, body: (fault.body as object) ?? tellSwarm(node, params) };
  if (Object.hasOwn(SWARM_METHODS, name)) {
    if (!findSwarm(context, params.pubkey).includes(node))
      return { code: 421, body: tellSwarm(node, params) };
    // Without a timestamp this check is skipped, since some methods leave it optional.
    if (params.timestamp && Math.abs(params.timestamp - now) > CLOCK_TOLERANCE_MS) {
      return fail(406, 'the timestamp is too far from the time of the network');
    }
  }
  // No text means that no signature is needed, as for `get_swarm` or storing in an account's
  // default namespace.
  const text = method.signedText?.(params);
  const isRevoked = (token: string) => context.messages.isRevoked(params.pubkey, token);
  if (text && !isAuthorised(name, params, Buffer.from(text), isRevoked)) {
    return fail(401, 'the signature does not allow this');
  }
  try {
    // Expiry follows the context's clock instead of this node's `now`, because one store serves
    // all nodes.
    context.messages.forgetExpired(context.clock());
    return {
      code: 200,
      body: method.run(params, { context, node, now, isWithheld: node.withholds(name) }),
    };
  } catch (error) {
    // Becomes the result of this request alone, so the rest of a batch still runs. Other errors
    // end the whole call.
    if (error instanceof BadRequest) return fail(400, error.message);
    throw error;
  }
}

function fail(code: number, reason: string): Result {
  return { code, body: { reason } };
}

/**
 * Requests such as `info` have no `pubkey` and get an empty body.
 */
function tellSwarm({ context }: NetworkNode, { pubkey }: SignedParams): object {
  return pubkey ? { snodes: findSwarm(context, pubkey).map(({ snode }) => snode) } : {};
}
