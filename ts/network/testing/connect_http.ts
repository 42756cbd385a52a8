/**
 * Lets page code make real requests in a test. The test's own process runs the same code as the application:
 * the page's library, the channel, and the HTTP client of the main process.
 */
import { codec } from '../../../runtime/channel/channel';
import { Handlers, type MainHandlers } from '../../../runtime/channel/handlers';
import { HttpClient } from '../../../runtime/channel/http';
import { serveHttp } from '../../../runtime/channel/http_channel';
import type { OwnContract } from '../../../runtime/channel/own_contract';
import { Peer } from '../../../runtime/channel/peer';
import { makeTlsProfiles } from '../../node/settings/tls_profiles';
import type { Deployment } from '../../shared/deployment';
import { openHttp } from '../page_http';

let isCut = false;

/** With `true`, all requests fail from now on, as without a network. */
export function cutNetwork(isCutNow: boolean): void {
  isCut = isCutNow;
}

/** Connects the HTTP client. Returns a function that disconnects it. */
export async function connectHttp(
  deployment: Pick<Deployment, 'SEED_CERTIFICATES'>,
): Promise<() => Promise<void>> {
  const client = new HttpClient(makeTlsProfiles(deployment));
  const page = { loadSignal: new AbortController().signal };
  const handlers: MainHandlers<OwnContract, typeof page> = new Handlers();
  serveHttp(handlers, client);
  const mainEnd = new Peer({
    codec,
    sendFrame: frame => queueMicrotask(() => globalThis.receiveFromMainProcess(frame)),
    findHandler: name => handlers.findHandler(name, page),
    findListeners: name => handlers.findListeners(name, page),
    reportError,
  });
  globalThis.sendToMainProcess = frame => queueMicrotask(() => mainEnd.receiveFrame(frame));
  const { request } = await importPageLibrary();
  openHttp(async (...args) => {
    if (isCut) throw Object.assign(new Error('no network'), { code: 'ENETUNREACH' });
    return request(...args);
  });
  return () => client.close();
}

/** Throws the error outside of any call, so that nobody can catch it and the test fails. */
function reportError(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}

/**
 * Imports the page's HTTP client into the test's process. First defines what the client needs: the start
 * record in the document, and functions that Node.js lacks.
 */
async function importPageLibrary() {
  Object.assign(Uint8Array, {
    fromBase64: (text: string) => new Uint8Array(Buffer.from(text, 'base64')),
  });
  Object.assign(Uint8Array.prototype, {
    toBase64(this: Uint8Array) {
      return Buffer.from(this.buffer, this.byteOffset, this.byteLength).toString('base64');
    },
  });
  const startRecord = codec.encode([{ asksBeforeClosing: false }, {}]);
  const getElementById = () => ({ textContent: startRecord, remove() {} });
  Object.assign(globalThis, { reportError, document: { readyState: 'complete', getElementById } });
  try {
    return await import('../../../runtime/page/http');
  } finally {
    Reflect.deleteProperty(globalThis, 'document');
  }
}
