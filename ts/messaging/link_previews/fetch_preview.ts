/** Fetches the title and the picture for a link preview. Returns null if anything fails. */
import { nodeRequestHeaders } from '../../network/insecure_node_fetch';
import type { HttpAnswer } from '../../network/page_http';
import { FILESIZE } from '../../util/constants';
import { log } from '../../util/logger';
import { MIME } from '../attachments/content_types';
import { type FetchFn, fetchWithRedirects } from './follow_redirects';
import { isInlineContentDisposition, parseContentLength, parseContentType } from './headers';
import { type LinkPreviewMetadata, parsePage } from './parse_page';

export interface LinkPreviewImage {
  data: Uint8Array;
  contentType: string;
}

/** Enough for the `<head>` of a page, which contains all that a preview needs. */
const MAX_HTML_BYTES_TO_LOAD = 500 * FILESIZE.KB;
const MIN_HTML_CONTENT_LENGTH = 8;
const MIN_IMAGE_CONTENT_LENGTH = 8;
const MAX_IMAGE_CONTENT_LENGTH = FILESIZE.MB;
const VALID_IMAGE_MIME_TYPES: Array<string | null> = [
  MIME.IMAGE_GIF,
  MIME.IMAGE_ICO,
  MIME.IMAGE_JPEG,
  MIME.IMAGE_PNG,
  MIME.IMAGE_WEBP,
];

const CLIENT_NAME = { 'User-Agent': nodeRequestHeaders['User-Agent'] };

export async function fetchLinkPreviewMetadata(
  fetchFn: FetchFn,
  href: string,
  signal: AbortSignal,
): Promise<LinkPreviewMetadata | null> {
  return orNull('page', signal, async () => {
    const headers = { Accept: 'text/html,application/xhtml+xml', ...CLIENT_NAME };
    const answer = await fetchWithRedirects(fetchFn, href, { headers, signal });
    const length = parseContentLength(answer.headers.get('content-length'));
    const { type, charset } = parseContentType(answer.headers.get('content-type'));
    const isPage = type === 'text/html' && length >= MIN_HTML_CONTENT_LENGTH;
    const isShown = isInlineContentDisposition(answer.headers.get('content-disposition'));
    if (!answer.ok || !isPage || !isShown) return refuse(answer, 'not a page that can be shown');
    const bytes = await readBeginning(answer, Math.min(length, MAX_HTML_BYTES_TO_LOAD));
    signal.throwIfAborted();
    return parsePage(bytes, charset, answer.url) ?? refuse(answer, 'no title');
  });
}

export async function fetchLinkPreviewImage(
  fetchFn: FetchFn,
  href: string,
  signal: AbortSignal,
): Promise<LinkPreviewImage | null> {
  return orNull('picture', signal, async () => {
    const size = MAX_IMAGE_CONTENT_LENGTH;
    const answer = await fetchWithRedirects(fetchFn, href, { headers: CLIENT_NAME, signal, size });
    const length = parseContentLength(answer.headers.get('content-length'));
    const { type } = parseContentType(answer.headers.get('content-type'));
    const isPicture = length >= MIN_IMAGE_CONTENT_LENGTH && length <= MAX_IMAGE_CONTENT_LENGTH;
    if (!answer.ok || !isPicture || !type || !VALID_IMAGE_MIME_TYPES.includes(type)) {
      return refuse(answer, 'not a picture that can be shown');
    }
    return { data: await answer.bytes(), contentType: type };
  });
}

async function orNull<Result>(
  what: string,
  signal: AbortSignal,
  work: () => Promise<Result | null>,
): Promise<Result | null> {
  try {
    signal.throwIfAborted();
    return await work();
  } catch (error) {
    // Don't log the messages of network errors, since they contain the host.
    const { code, name, message } = error as Error & { code?: string };
    log.warn(`the ${what} of a link preview could not be fetched:`, code ?? `${name}: ${message}`);
    return null;
  }
}

async function refuse({ status, body }: HttpAnswer, reason: string): Promise<null> {
  log.warn(`no link preview: ${reason}, status ${status}`);
  // Stop the download.
  if (!body.locked) await body.cancel().catch(() => {});
  return null;
}

/** Reads at most `mostBytes`. If the connection breaks, it returns what has arrived. */
async function readBeginning({ body }: HttpAnswer, mostBytes: number): Promise<Uint8Array> {
  const beginning = new Uint8Array(mostBytes);
  let length = 0;
  try {
    for await (const part of body) {
      const taken = part.subarray(0, mostBytes - length);
      beginning.set(taken, length);
      length += taken.length;
      if (length === mostBytes) break;
    }
  } catch (error) {
    log.warn('getHtmlDocument: error when reading body; continuing with what we got', error);
  }
  return beginning.subarray(0, length);
}
