/**
 * A public web site for link previews, with a GIF provider. Clients connect to it directly by HTTPS. Tests
 * can add pages, also ones that behave badly.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import { setTimeout } from 'node:timers/promises';
import type { Context } from '../context';
import { HOSTS } from '../deployment';
import { close, Refused } from '../http';
import { LOOPBACK, type Ports } from '../ports';
import { logRequest } from '../request_log';
import { answerAsGifProvider } from './gifs';

export interface SitePage {
  /** The HTTP status. For a redirect, also set the header `Location`. */
  status?: number;
  /** Headers without a value are not sent, for example to leave out `Content-Length`. */
  headers?: Record<string, string | undefined>;
  body?: string | Uint8Array;
  /** Sends the body in pieces of `bytes` bytes, with a pause after each. */
  trickle?: { bytes: number; pauseMs: number };
  /** Instead of ending the answer, closes the connection or sends no more data. */
  ending?: 'break' | 'silence';
}

export interface WebSite {
  /** such as "https://127.0.0.1:4000" */
  origin: string;
  /** The pages by path. */
  pages: Map<string, SitePage>;
  /**
   * The site's certificate in PEM format. Applications trust it if the environment variable
   * `NODE_EXTRA_CA_CERTS` names a file that contains it.
   */
  certificate: string;
  stop: () => Promise<void>;
}

const FRONT_PAGE = `<!doctype html><title>The local network</title>
  <meta property="og:title" content="A page on this machine">
  <meta property="og:image" content="/picture.gif">`;

export async function startWebSite(
  context: Context,
  ports: Ports,
  { key, cert }: { key: string; cert: string },
): Promise<WebSite> {
  const pages = new Map<string, SitePage>([['/', { body: FRONT_PAGE }]]);
  const server = createServer({ key, cert }, (request, response) => {
    answer(request, response).catch(error => {
      if (!(error instanceof Refused)) console.error(error);
      response.destroy();
    });
  });
  const origin = `https://${LOOPBACK}:${await ports.listen(server, HOSTS.site)}`;
  return { origin, pages, certificate: cert, stop: () => close(server) };

  async function answer({ method, url = '/' }: IncomingMessage, response: ServerResponse) {
    const address = new URL(url, origin);
    const what = `${method} ${address.pathname}`;
    const entry = logRequest(context.requests, { at: HOSTS.site, what });
    await context.faults.delay(HOSTS.site, [what]);
    const fault = context.faults.take('status', HOSTS.site, [what]);
    const page = fault
      ? { status: fault.status, body: String(fault.body ?? '') }
      : (pages.get(address.pathname) ?? answerAsGifProvider(address) ?? { status: 404 });
    entry.status = page.status ?? 200;
    await send(page, response);
  }
}

async function send(page: SitePage, response: ServerResponse): Promise<void> {
  const { status = 200, body = '', headers = {}, trickle, ending } = page;
  const bytes = Buffer.from(body as string);
  response.statusCode = status;
  const allHeaders = {
    'Content-Type': 'text/html; charset=utf-8',
    'Content-Length': ending ? undefined : String(bytes.length),
    ...headers,
  };
  for (const [name, value] of Object.entries(allHeaders)) {
    if (value !== undefined) response.setHeader(name, value);
  }
  const step = trickle?.bytes ?? bytes.length;
  for (let start = 0; start < bytes.length && !response.destroyed; start += step) {
    await new Promise(resolve => response.write(bytes.subarray(start, start + step), resolve));
    if (trickle) await setTimeout(trickle.pauseMs);
  }
  if (!ending) response.end();
  if (ending !== 'break') return;
  // Before closing the connection, wait until the data sent so far has arrived.
  await setTimeout(200);
  response.destroy();
}
