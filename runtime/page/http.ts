/** HTTP for pages. They have no network access, so the main process sends the requests. */
import type { HttpRequest, HttpResponseHead } from '../channel/own_contract';
import { callRuntime, notifyRuntime } from './own_calls';

export type RequestOptions = {
  method?: string;
  headers?: HeadersInit;
  body?: BodyInit;
  /** The name of the rules for checking the server's certificate, from `tlsProfiles`. */
  tlsProfile?: string;
  /** The time-out for the whole request including the body. The `code` of the error is "ETIMEDOUT". */
  timeoutMs?: number;
  redirect?: 'follow' | 'manual';
  signal?: AbortSignal;
};

let lastId = 0;

/** Sends a request like `fetch`. Errors also have a `code`, such as ECONNREFUSED or ENETUNREACH. */
export async function request(
  url: string | URL,
  options: RequestOptions = {},
): Promise<HttpAnswer> {
  const { signal, tlsProfile, timeoutMs } = options;
  const { headers, body } = await packBody(options);
  signal?.throwIfAborted();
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

/** Similar to `Response`, but reports why reading the body failed. */
export class HttpAnswer {
  readonly url: string;
  readonly status: number;
  readonly statusText: string;
  readonly headers: Headers;
  /** All headers. Repeated ones are listed separately, whereas `headers` joins them. */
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
    return parts.length === 1 ? parts[0] : concat(parts);
  }

  async text(): Promise<string> {
    return new TextDecoder().decode(await this.bytes());
  }

  async json(): Promise<unknown> {
    return JSON.parse(await this.text());
  }
}

function concat(parts: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let filled = 0;
  for (const part of parts) {
    whole.set(part, filled);
    filled += part.length;
  }
  return whole;
}

async function packBody({ headers, body }: RequestOptions) {
  if (body === undefined) return { headers: new Headers(headers) };
  const packed = new Response(body);
  const allHeaders = new Headers(headers);
  const type = packed.headers.get('content-type');
  if (type && !allHeaders.has('content-type')) allHeaders.set('content-type', type);
  return { headers: allHeaders, body: new Uint8Array(await packed.arrayBuffer()) };
}

/** One request and its answer. `id` identifies it in the main process. */
class Exchange {
  private readonly id = ++lastId;
  private readonly end = new AbortController();

  constructor(private readonly signal: AbortSignal | undefined) {
    signal?.addEventListener('abort', () => this.cancel(), { signal: this.end.signal });
  }

  start(request: HttpRequest): Promise<HttpResponseHead> {
    return this.explainFailure(callRuntime('runtime:http-start', this.id, request));
  }

  /** Reads the next part only after the page has consumed the last one. */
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

  /** Waits for the answer. If the request was aborted, rejects with the reason of the abort, like `fetch`. */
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
