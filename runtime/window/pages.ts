/** Answers the requests of a window with the application's own files and refuses all others. */
import type { Protocol } from 'devtools-protocol';
import type { Session } from '../browser/connection';
import type { MayWait } from '../channel/contract';
import { insertStartRecord } from '../channel/start_record';
import type { PageAnswer, PageRequest } from '../types';
import { type Response, toResponse } from './responses';

type Paused = Protocol.Fetch.RequestPausedEvent;

type PagesOptions = {
  origin: string;
  /** The window's main frame. */
  frameId: string;
  answerPage: (request: PageRequest) => MayWait<PageAnswer | undefined>;
  /** Returns the data that the page has before its first script runs. Called on each load. */
  getStartRecord: () => Promise<string>;
};

/**
 * Headers that forbid pages to open windows, lock the mouse, download files or record the screen. They are
 * added to the application's own headers.
 */
const RIGHTS = [
  {
    name: 'content-security-policy',
    value: 'sandbox allow-scripts allow-same-origin allow-forms allow-modals',
  },
  { name: 'permissions-policy', value: 'display-capture=()' },
];
const NOT_FOUND: Response = { status: 404, headers: {}, body: Buffer.alloc(0) };

export function servePages(session: Session, options: PagesOptions): void {
  session.on('Fetch.requestPaused', async paused => {
    const isPage = paused.resourceType === 'Document' && paused.frameId === options.frameId;
    const url = new URL(paused.request.url);
    if (url.origin !== options.origin) {
      refuse(session, paused, isPage);
      return;
    }
    try {
      const response = await findResponse(readRequest(url, paused), isPage, options);
      if (response) fulfil(session, paused, response);
      else if (isPage) refuse(session, paused, isPage);
      else fulfil(session, paused, NOT_FOUND);
    } catch (error) {
      console.error(`Answering the request for "${url.pathname}" failed:`, error);
      refuse(session, paused, isPage);
    }
  });
  session.sendIfOpen('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
}

async function findResponse(
  request: PageRequest,
  isPage: boolean,
  { answerPage, getStartRecord }: PagesOptions,
): Promise<Response | undefined> {
  const [answer, startRecord] = await Promise.all([
    answerPage(request),
    isPage ? getStartRecord() : undefined,
  ]);
  const response = answer && (await toResponse(answer, request.headers.range));
  if (response && startRecord) {
    response.body = Buffer.from(insertStartRecord(response.body.toString(), startRecord));
  }
  return response;
}

function readRequest(url: URL, { request }: Paused): PageRequest {
  const headers = Object.entries(request.headers).map(([name, value]) => [
    name.toLowerCase(),
    value,
  ]);
  return { url, method: request.method, headers: Object.fromEntries(headers) };
}

/** Refuses a request. If the request was for a page, the window keeps its current page. */
function refuse(session: Session, { requestId }: Paused, isPage: boolean): void {
  const errorReason = isPage ? 'Aborted' : 'BlockedByClient';
  session.sendIfOpen('Fetch.failRequest', { requestId, errorReason });
}

function fulfil(session: Session, { requestId }: Paused, { status, headers, body }: Response) {
  const ownHeaders = Object.entries(headers).map(([name, value]) => ({ name, value }));
  session.sendIfOpen('Fetch.fulfillRequest', {
    requestId,
    responseCode: status,
    responseHeaders: [...ownHeaders, ...RIGHTS],
    body: body.toString('base64'),
  });
}
