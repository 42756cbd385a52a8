/**
 * A service node. It forwards onion requests and answers storage requests for its swarm. Clients reach it
 * over HTTPS. Other nodes call it directly, since they run in the same process.
 */
import type { IncomingMessage } from 'node:http';
import { createServer, type Server } from 'node:https';
import type { Context, NetworkNode, Snode } from './context';
import { type Answer, answerBadRequest, answerRequests, BadRequest, close } from './http';
import type { Identity } from './identity';
import { openLayer, readFrame, seal } from './layers';
import { LOOPBACK, type Ports } from './ports';
import { passOn } from './relay';
import { logRequest } from './request_log';
import { answerCall, readCall } from './storage/rpc';

export class ServiceNode implements NetworkNode {
  /**
   * The port is 0 until the first start. Later starts change it in this same object, so whoever
   * holds the object sees the current port.
   */
  readonly snode: Snode;
  isListed = true;
  isRunning = false;
  private server?: Server;

  constructor(
    readonly context: Context,
    private readonly identity: Identity,
    private readonly certificate: { key: string; cert: string },
    private readonly ports: Ports,
  ) {
    const { x25519: pubkey_x25519, ed25519: pubkey_ed25519 } = identity;
    this.snode = { ip: LOOPBACK, port: 0, pubkey_x25519, pubkey_ed25519 };
  }

  get key(): string {
    return this.snode.pubkey_ed25519;
  }

  /**
   * Creates a new server each time, because `stop` drops the old one. `isRunning` becomes true
   * only once the port is known.
   */
  async start(): Promise<void> {
    const options = { ...this.certificate, keepAliveTimeout: 60_000 };
    this.server = createServer(
      options,
      answerRequests((request, body) => this.answer(request, body)),
    );
    this.snode.port = await this.ports.listen(this.server, this.key);
    this.isRunning = true;
  }

  async stop(): Promise<void> {
    // Cleared before waiting, so the node already counts as stopped while its server is closing.
    this.isRunning = false;
    if (this.server) await close(this.server);
    this.server = undefined;
  }

  /** Moves the node to another port. Clients find it only if they request the list of nodes again. */
  async move(): Promise<void> {
    await this.stop();
    // Has to happen between the two steps, because `start` asks for a port under the same key
    // again.
    this.ports.forget(this.key);
    await this.start();
  }

  /**
   * Handles an onion request from a client or from the previous relay. Removes the layer that is encrypted
   * for this node, then passes the request on or answers it.
   */
  async receive(frame: Buffer): Promise<Answer> {
    const { plaintext, answerKey } = openLayer(frame, this.identity.x25519Secret);
    const layer = readFrame(plaintext);
    // A record with `headers` is meant for this node's storage. Any other record goes to the next
    // hop.
    if (!('headers' in layer.record)) return passOn(this, layer);
    // Errors are handled here rather than by the caller, so that the resulting answer is still
    // encrypted for the client.
    const { status, body } = await this.answerStorageCall(layer.payload.toString(), false).catch(
      answerBadRequest,
    );
    const answer = JSON.stringify({ status, body });
    // The outer status is 200 even if the storage call failed. A 406, for example, is found only
    // inside the encrypted JSON.
    return { status: 200, body: seal(Buffer.from(answer), answerKey).toString('base64') };
  }

  sign(text: string): string {
    return this.identity.sign(text);
  }

  /**
   * Returns milliseconds. Without a fault for this request, it is the shared clock unchanged.
   */
  readClock(request: string): number {
    const skew = this.context.faults.take('skewMs', this.key, [request]);
    return this.context.clock() + (skew?.skewMs ?? 0);
  }

  /**
   * The fault is looked up once, when the function is made, so one request treats its hashes
   * consistently. Without a fault the list is empty and nothing is withheld.
   */
  withholds(request: string): (hash: string) => boolean {
    const hashes = this.context.faults.take('withhold', this.key, [request])?.withhold ?? [];
    return hash => hashes === 'all' || hashes.includes(hash);
  }

  private async answer({ method, url }: IncomingMessage, body: Buffer): Promise<Answer> {
    switch (`${method} ${url}`) {
      case 'POST /onion_req/v2': {
        // Only requests that arrive over HTTPS wait for the line, since calling `receive` directly
        // bypasses this. The line is also put in the answer, because just the upward direction is
        // carried here.
        const line = this.context.faults.take('line', this.key, ['relay'])?.line;
        await line?.carry('up', body.length);
        return { ...(await this.receive(body)), line };
      }
      case 'POST /storage_rpc/v1':
        return this.answerStorageCall(body.toString(), true);
      default:
        throw new BadRequest('service nodes have no such endpoint');
    }
  }

  private async answerStorageCall(text: string, isDirect: boolean): Promise<Answer> {
    const { faults, requests: log } = this.context;
    const { method, requests } = readCall(text);
    // Logged after parsing, so a malformed call leaves no entry. Message data is blanked to keep
    // it out of the log.
    const entry = logRequest(log, {
      at: this.key,
      what: method,
      isDirect,
      requests: requests.map(({ method, params }) => ({
        method,
        params: { ...params, data: undefined },
      })),
    });
    await faults.delay(this.key, ['storage', method, ...requests.map(request => request.method)]);
    // A fault replaces the call entirely: `answerCall` does not run, so the request changes
    // nothing in storage.
    const fault = faults.take('status', this.key, ['storage']);
    const answer = fault
      ? { status: fault.status, body: toText(fault.body) }
      : answerCall(this, method, requests);
    entry.status = answer.status;
    return answer;
  }
}

/**
 * Strings are passed on without JSON quotes, and a missing body becomes `{}`.
 */
function toText(body: unknown): string {
  return typeof body === 'string' ? body : JSON.stringify(body ?? {});
}
