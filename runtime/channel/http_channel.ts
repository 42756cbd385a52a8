/** Lets pages use the HTTP client. They start a request and read the response part by part. */
import type { MainHandlers } from './handlers';
import { explainHttpError, type HttpClient } from './http';
import type { HttpRequest, OwnContract } from './own_contract';

type Exchange = { cancel: AbortController; body?: AsyncIterator<Uint8Array> };
type Exchanges = Map<number, Exchange>;
type Caller = { readonly loadSignal: AbortSignal };

export function serveHttp<Window extends Caller>(
  handlers: MainHandlers<OwnContract, Window>,
  client: HttpClient,
): void {
  const exchangesOfLoads = new WeakMap<AbortSignal, Exchanges>();

  handlers.handle('runtime:http-start', async (window, id, request: HttpRequest) => {
    const exchanges = findExchanges(window);
    const exchange = findExchange(exchanges, id);
    try {
      const { body, ...head } = await client.request(request, exchange.cancel.signal);
      exchange.body = body[Symbol.asyncIterator]();
      return head;
    } catch (error) {
      exchanges.delete(id);
      throw error;
    }
  });

  handlers.handle('runtime:http-read', async (window, id) => {
    const exchanges = findExchanges(window);
    try {
      const { body } = exchanges.get(id) ?? {};
      if (!body) throw new Error('There is no such response to read');
      const part = await body.next();
      if (!part.done) return part.value;
    } catch (error) {
      exchanges.delete(id);
      throw explainHttpError(error as Error);
    }
    exchanges.delete(id);
    return undefined;
  });

  handlers.listen('runtime:http-cancel', (window, id) => {
    const exchanges = findExchanges(window);
    // The cancellation of a request with a long body may arrive before the request. Then `findExchange`
    // creates an entry. It is cancelled here, so the request fails when it arrives.
    const { cancel, body } = findExchange(exchanges, id);
    cancel.abort();
    if (body) exchanges.delete(id);
  });

  /**
   * Returns the requests of the window's current page. They are aborted when the page is closed or reloaded.
   */
  function findExchanges({ loadSignal }: Window): Exchanges {
    const known = exchangesOfLoads.get(loadSignal);
    if (known) return known;
    const exchanges: Exchanges = new Map();
    exchangesOfLoads.set(loadSignal, exchanges);
    loadSignal.addEventListener('abort', () => {
      for (const { cancel } of exchanges.values()) cancel.abort();
    });
    return exchanges;
  }
}

function findExchange(exchanges: Exchanges, id: number): Exchange {
  const exchange = exchanges.get(id) ?? { cancel: new AbortController() };
  exchanges.set(id, exchange);
  return exchange;
}
