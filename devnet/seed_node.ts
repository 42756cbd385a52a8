/**
 * The seed node lists all other nodes for clients, and returns the network's deployment record. It also
 * counts the applications that use the network: each one keeps a request to it open.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { type Context, listNodes } from './context';
import type { Deployment } from './deployment';
import { type Answer, answerRequests, BadRequest, close, JSON_TYPE, parseJson } from './http';
import { LOOPBACK, type Ports } from './ports';
import { logRequest } from './request_log';

const NAME = 'seed';

export class SeedNode {
  /**
   * Does nothing by default, so that applications can join before a listener is set.
   */
  onUsersChanged: (count: number) => void = () => {};
  /**
   * The open responses to /join, one for each request. An application that joins twice counts
   * twice.
   */
  private readonly users = new Set<ServerResponse>();
  private readonly server: Server;

  /**
   * The deployment is passed as a function because startNetwork can describe it only after start()
   * has returned the URL.
   */
  constructor(
    private readonly context: Context,
    private readonly getDeployment: () => Deployment,
  ) {
    const answer = answerRequests((request, body) => this.answer(request, body));
    // /join bypasses the usual handler, since its response must stay open.
    this.server = createServer((request, response) =>
      request.url === '/join' ? this.join(response) : answer(request, response),
    );
  }

  /** Starts the seed node and returns its URL for clients. */
  async start(ports: Ports): Promise<string> {
    return `http://${LOOPBACK}:${await ports.listen(this.server, NAME)}/`;
  }

  stop(): Promise<void> {
    return close(this.server);
  }

  private async answer({ method, url }: IncomingMessage, body: Buffer): Promise<Answer> {
    const { faults, requests } = this.context;
    // This comes before parsing because a GET has no JSON body. It is neither logged nor subject
    // to faults.
    if (`${method} ${url}` === 'GET /deployment') return asJson(this.getDeployment());
    const call = parseJson(body.toString()) as { method?: string };
    if (url !== '/json_rpc' || call?.method !== 'get_n_service_nodes') {
      throw new BadRequest('seed nodes have no such method');
    }
    const entry = logRequest(requests, { at: NAME, what: call.method });
    const line = faults.take('line', NAME, [call.method])?.line;
    await line?.carry('up', body.length);
    await faults.delay(NAME, [call.method]);
    const fault = faults.take('status', NAME, [call.method]);
    const lie = faults.take('change', NAME, [call.method]);
    const list = listNodes(this.context);
    // A status fault changes only the status. The body still has the list, possibly altered by a
    // change fault.
    entry.status = fault?.status ?? 200;
    const answer = { jsonrpc: '2.0', result: lie ? lie.change(list) : list };
    return { ...asJson(answer, entry.status), line };
  }

  private join(response: ServerResponse): void {
    this.users.add(response);
    this.onUsersChanged(this.users.size);
    // The response is never ended here, so it closes when the client goes away or the connection
    // is cut.
    response.on('close', () => {
      this.users.delete(response);
      this.onUsersChanged(this.users.size);
    });
    // The record is a single line of JSON. Its line feed tells a client that it is complete,
    // although the response goes on.
    response.writeHead(200, JSON_TYPE).write(`${JSON.stringify(this.getDeployment())}\n`);
  }
}

function asJson(value: unknown, status = 200): Answer {
  return { status, headers: JSON_TYPE, body: JSON.stringify(value) };
}
