/** HTTP for pages: they reach no address themselves, so the main process asks for them. */
import type { HttpRequest, HttpResponseHead } from '../own_contract';
import { callRuntime, notifyRuntime } from './own_calls';

export type RequestOptions = {
  method?: string;
  headers?: HeadersInit;
  body?: BodyInit;
  /** How the server's certificate is checked: a name that the main process knows. */
  tlsProfile?: string;
  /** For the whole exchange, the body included. Then the error's `code` is "ETIMEDOUT". */
  timeoutMs?: number;
  redirect?: 'follow' | 'manual';
  signal?: AbortSignal;
};

let lastId = 0;

/** Like `fetch`, except that a failure keeps its `code`: ECONNREFUSED, ENETUNREACH … */
export async function request(
  url: string | URL,
  options: RequestOptions = {},
): Promise<HttpAnswer> {
  const { signal, tlsProfile, timeoutMs } = options;
  signal?.throwIfAborted();
  const { headers, body } = await packBody(options);
  const exchange = new Exchange(signal);
  const head = await exchange.start({
    url: String(url),
    method: options.method ?? 'GET',
    headers: [...headers],
    body,
    tlsProfile,
    timeoutMs,
    redirect: options.redirect ?? 'follow',
  });
  return new HttpAnswer(head, exchange.streamBody());
}

/** Much like a `Response`, whose own methods would hide why a body broke off. */
export class HttpAnswer {
  readonly url: string;
  readonly status: number;
  readonly statusText: string;
  readonly headers: Headers;
  /** Every header as it came, where `headers` joins repeated ones. */
  readonly headerList: HttpResponseHead['headers'];

  constructor(
    head: HttpResponseHead,
    readonly body: ReadableStream<Uint8Array<ArrayBuffer>>,
  ) {
    this.url = head.url;
    this.status = head.status;
    this.statusText = head.statusText;
    this.headers = new Headers(head.headers);
    this.headerList = head.headers;
  }

  get ok(): boolean {
    return this.status >= 200 && this.status < 300;
  }

  async bytes(): Promise<Uint8Array<ArrayBuffer>> {
    const parts: Uint8Array<ArrayBuffer>[] = [];
    for await (const part of this.body) parts.push(part);
    return new Uint8Array(await new Blob(parts).arrayBuffer());
  }

  async text(): Promise<string> {
    return new TextDecoder().decode(await this.bytes());
  }

  async json(): Promise<unknown> {
    return JSON.parse(await this.text());
  }
}

async function packBody({ headers, body }: RequestOptions) {
  if (body === undefined) return { headers: new Headers(headers) };
  const packed = new Response(body);
  const allHeaders = new Headers(headers);
  const type = packed.headers.get('content-type');
  if (type && !allHeaders.has('content-type')) allHeaders.set('content-type', type);
  return { headers: allHeaders, body: new Uint8Array(await packed.arrayBuffer()) };
}

/** One request and its answer, which the main process knows by the same number. */
class Exchange {
  private readonly id = ++lastId;
  private readonly end = new AbortController();

  constructor(private readonly signal: AbortSignal | undefined) {
    signal?.addEventListener('abort', () => this.cancel(), { signal: this.end.signal });
  }

  start(request: HttpRequest): Promise<HttpResponseHead> {
    return this.explainFailure(callRuntime('runtime:http-start', this.id, request));
  }

  /** Reads on only when the page has taken what was there. */
  streamBody(): ReadableStream<Uint8Array<ArrayBuffer>> {
    return new ReadableStream(
      {
        pull: async controller => {
          const part = await this.explainFailure(callRuntime('runtime:http-read', this.id));
          if (part) controller.enqueue(part as Uint8Array<ArrayBuffer>);
          else this.finish(controller);
        },
        cancel: () => this.cancel(),
      },
      { highWaterMark: 0 },
    );
  }

  /** An abort shows as the signal's own reason, as with `fetch`. */
  private async explainFailure<Result>(answer: Promise<Result>): Promise<Result> {
    try {
      return await answer;
    } catch (error) {
      this.end.abort();
      throw this.signal?.aborted ? this.signal.reason : error;
    }
  }

  private finish(controller: ReadableStreamDefaultController): void {
    this.end.abort();
    controller.close();
  }

  private cancel(): void {
    notifyRuntime('runtime:http-cancel', this.id);
  }
}
