/*
 * Takes an onion request one hop further and brings the answer back. passOn logs the hop, applies
 * the delay and status faults set for the node, and then hands the rebuilt frame to another node
 * or to a server. Nodes run in the same process, so that hop is a method call, while servers are
 * reached by HTTP. Both ways report a target that can't be reached as an answer with status 502.
 */
import type { NetworkNode } from './context';
import { type Answer, BadRequest, Refused } from './http';
import { type Frame, makeFrame } from './layers';
import { LOOPBACK } from './ports';
import { logRequest } from './request_log';

export const SERVER_ENDPOINT = '/tavrel/v4/lsrpc';

/**
 * Forwards the remaining layers of an onion request to the next node or server, which `record` names. Returns
 * its answer unchanged.
 */
export async function passOn(node: NetworkNode, { record, payload }: Frame): Promise<Answer> {
  const { faults, requests } = node.context;
  const isForServer = typeof record.host === 'string';
  const to = String(isForServer ? record.host : record.destination);
  const entry = logRequest(requests, { at: node.key, what: 'relay', to });
  await faults.delay(node.key, ['relay']);
  const fault = faults.take('status', node.key, ['relay']);
  const next = makeFrame(payload, { ephemeral_key: record.ephemeral_key });
  const answer = fault
    ? { status: fault.status, body: String(fault.body ?? '') }
    : await (isForServer ? askServer(node, record, next) : askNode(node, to, next));
  // The entry is logged before the delay, so a waiting hop is already visible. If asking throws,
  // its status stays unset.
  entry.status = answer.status;
  return answer;
}

async function askNode({ context }: NetworkNode, key: string, frame: Buffer): Promise<Answer> {
  const next = context.nodes.find(node => node.key === key && node.isRunning);
  try {
    // The `await` is needed: without it, a rejection would leave this function before the catch
    // could turn Refused into a 502.
    if (next) return await next.receive(frame);
  } catch (error) {
    if (!(error instanceof Refused)) throw error;
  }
  return { status: 502, body: `Next node not found: ${key}` };
}

async function askServer(
  node: NetworkNode,
  record: Frame['record'],
  frame: Buffer,
): Promise<Answer> {
  if (record.target !== SERVER_ENDPOINT || record.method !== 'POST') {
    throw new BadRequest('not an endpoint for onion requests');
  }
  const address = findServer(node, record);
  if (address) {
    try {
      const answer = await fetch(address + SERVER_ENDPOINT, {
        method: 'POST',
        body: new Uint8Array(frame),
      });
      return { status: answer.status, body: new Uint8Array(await answer.arrayBuffer()) };
    } catch {
      // The server can't be reached. Answer as for an unknown server.
    }
  }
  return { status: 502, body: 'Bad Gateway' };
}

/** Returns the address of a server on this machine. Relays never contact other machines. */
function findServer({ context }: NetworkNode, { host, port }: Frame['record']): string | undefined {
  const isLocal = host === LOOPBACK || host === 'localhost';
  return (
    context.hosts.get(String(host)) ?? (isLocal ? `http://${host}:${Number(port)}` : undefined)
  );
}
