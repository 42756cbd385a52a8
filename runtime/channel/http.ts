import type { IncomingHttpHeaders } from 'node:http';
import type { Socket } from 'node:net';
import type { Readable } from 'node:stream';
import type { ConnectionOptions } from 'node:tls';
import type { buildConnector, Dispatcher } from 'undici';
import type { HttpRequest, HttpResponseHead } from './own_contract';

/** How to check a server's certificate. By default, the system's certificate authorities are trusted. */
export type TlsProfile = Pick<
  ConnectionOptions,
  'ca' | 'rejectUnauthorized' | 'checkServerIdentity' | 'minVersion'
>;

export type HttpResponse = HttpResponseHead & { body: Readable };

const MOST_REDIRECTS = 20;
const LOOPBACK = ['localhost', '127.0.0.1', '[::1]'];
/** How many bytes of a response are loaded in advance, before the page reads them. */
const BUFFERED_BYTES = 1024 * 1024;
/** How long the second attempt waits for each address of a host before it tries the next one. */
const SLOW_CONNECTION_MS = 5000;

/** Sends HTTP requests. Rejects with network errors and their `code`, such as ECONNREFUSED or ETIMEDOUT. */
export class HttpClient {
  private readonly agents = new Map<string | undefined, Dispatcher>();
  /**
   * For each response body, the signals that can abort its request. They are stored here, so that they are
   * not garbage-collected before the response has ended.
   */
  private readonly signals = new WeakMap<Readable, AbortSignal[]>();

  constructor(private readonly tlsProfiles: Record<string, TlsProfile> = {}) {}

  async request(options: HttpRequest, signal?: AbortSignal): Promise<HttpResponse> {
    const signals = signal ? [signal] : [];
    if (options.timeoutMs) signals.push(AbortSignal.timeout(options.timeoutMs));
    const anySignal = AbortSignal.any(signals);
    // Load the HTTP library on first use, because it is slow to load and the first window does not need it.
    const library = await import('undici');
    const dispatcher = this.getAgent(options.tlsProfile, library).compose(
      library.interceptors.redirect({
        maxRedirections: options.redirect === 'follow' ? MOST_REDIRECTS : 0,
      }),
    );
    const asked = library.request(options.url, {
      dispatcher,
      method: options.method as Dispatcher.HttpMethod,
      headers: options.headers.flat(),
      body: options.body,
      signal: anySignal,
      highWaterMark: BUFFERED_BYTES,
      // By default, the library gives up after five minutes, but a long upload may take more.
      headersTimeout: options.timeoutMs,
    });
    const response = await failOnAbort(asked, anySignal).catch(error => {
      throw explainHttpError(error);
    });
    this.signals.set(response.body, [anySignal, ...signals]);
    const context = response.context as { history?: URL[] } | undefined;
    return {
      url: String(context?.history?.at(-1) ?? options.url),
      status: response.statusCode,
      statusText: response.statusText,
      headers: listHeaders(response.headers),
      body: response.body,
    };
  }

  async close(): Promise<void> {
    await Promise.all([...this.agents.values()].map(agent => agent.destroy()));
    this.agents.clear();
  }

  private getAgent(tlsProfile: string | undefined, library: typeof import('undici')): Dispatcher {
    const known = this.agents.get(tlsProfile);
    if (known) return known;
    if (tlsProfile !== undefined && !Object.hasOwn(this.tlsProfiles, tlsProfile)) {
      throw new Error(`There is no TLS profile "${tlsProfile}"`);
    }
    const requestTls = tlsProfile === undefined ? undefined : this.tlsProfiles[tlsProfile];
    const agent = new library.EnvHttpProxyAgent({
      connect: makeConnector(requestTls, library.buildConnector),
      // For connections through a proxy.
      requestTls,
      ...findProxies(),
      noProxy: listUnproxiedHosts(),
    });
    this.agents.set(tlsProfile, agent);
    return agent;
  }
}

/**
 * Returns a function that connects to hosts. If a host has several addresses, Node.js waits only 250 ms for
 * each of them, except for the last. On a slow network, it may skip the one that works, and then wait for one
 * that never answers, for example because IPv6 only half works. So as soon as it skips an address, the function
 * also tries them all with more patience, and uses the first connection.
 */
function makeConnector(
  tls: TlsProfile | undefined,
  build: typeof buildConnector,
): buildConnector.connector {
  const connect = build({ ...tls });
  const connectSlowly = build({ ...tls, autoSelectFamilyAttemptTimeout: SLOW_CONNECTION_MS });
  return (options, done) => {
    const sockets = new Set<Socket>();
    let isDone = false;
    const start = (connector: buildConnector.connector) => {
      // The library's types leave out that the connector returns the socket.
      const socket = connector(options, (...result) => {
        const [error] = result;
        sockets.delete(socket);
        // After a failure, wait for the other attempt.
        if (isDone || (error && sockets.size > 0)) return;
        isDone = true;
        for (const other of sockets) other.destroy();
        done(...result);
      }) as unknown as Socket;
      sockets.add(socket);
      return socket;
    };
    start(connect).once('connectionAttemptTimeout', () => start(connectSlowly));
  };
}

/**
 * Waits for the response, but rejects as soon as the signal aborts. The library itself ignores the signal
 * while it is still connecting.
 */
async function failOnAbort<Result>(asked: Promise<Result>, signal: AbortSignal): Promise<Result> {
  let stopListening = () => {};
  const aborted = new Promise<never>((_, reject) => {
    const fail = () => reject(signal.reason);
    if (signal.aborted) fail();
    signal.addEventListener('abort', fail);
    // Remove the listener afterwards, because Node.js keeps a combined signal in memory for as long as it has
    // listeners.
    stopListening = () => signal.removeEventListener('abort', fail);
  });
  return Promise.race([asked, aborted]).finally(stopListening);
}

/** Returns an error with a useful message and code, in place of the library's own. */
export function explainHttpError(error: Error & { code?: unknown }): Error {
  if (error.name === 'TimeoutError') {
    const timedOut = new Error('The request took too long', { cause: error });
    return Object.assign(timedOut, { name: 'TimeoutError', code: 'ETIMEDOUT' });
  }
  // The host has several addresses and all failed. Report the first failure.
  if (error instanceof AggregateError && error.errors.length > 0) return error.errors[0];
  return error;
}

/**
 * Returns the user's proxies. If there is none for requests without TLS, these use the one for requests with
 * TLS. Otherwise, they might fail, or reveal the user's address.
 */
function findProxies(): { httpProxy?: string; httpsProxy?: string } {
  const { http_proxy, HTTP_PROXY, https_proxy, HTTPS_PROXY } = process.env;
  const httpsProxy = https_proxy || HTTPS_PROXY;
  const httpProxy = http_proxy || HTTP_PROXY || httpsProxy;
  return { httpProxy: addScheme(httpProxy), httpsProxy: addScheme(httpsProxy) };
}

/** Makes a URL of a proxy's address like "proxy.example:3128", which most programs accept. */
function addScheme(address: string | undefined): string | undefined {
  return !address || address.includes('://') ? address : `http://${address}`;
}

function listUnproxiedHosts(): string {
  const given = process.env.no_proxy ?? process.env.NO_PROXY ?? '';
  return given === '*' ? given : [given, ...LOOPBACK].join(',');
}

function listHeaders(headers: IncomingHttpHeaders): [string, string][] {
  return Object.entries(headers).flatMap(([name, values]) =>
    [values ?? []].flat().map((value): [string, string] => [name, value]),
  );
}
