/**
 * The format of requests to servers and their answers, for example `l12:{"code":200}5:Helloe`. Between "l"
 * and "e" are a JSON record and the body, if any, each after its length in bytes.
 */
import { concat } from '../../../zuvodizu/crypto/bytes';
import { excerpt, log } from '../../util/logger';

export interface V4Request {
  method: string;
  body?: string | Uint8Array | null;
  /** The URL path with the query. */
  endpoint: string;
  headers: Record<string, string>;
}

export interface DecodedV4Response {
  metadata: { code?: number; headers?: Record<string, string> };
  /** The body, parsed by its content type. Undefined for binary data and unknown types. */
  body: unknown;
  bodyContentType: string | undefined;
  bodyBinary: Uint8Array<ArrayBuffer>;
}

const COLON = ':'.charCodeAt(0);
const encoder = new TextEncoder();
const decoder = new TextDecoder();

export function encodeV4Request({ endpoint, headers, method, body }: V4Request) {
  const info = encoder.encode(JSON.stringify({ endpoint, headers, method }));
  const bytes = typeof body === 'string' ? encoder.encode(body) : body;
  // An empty string means that there is no body. An empty byte array is sent as an empty body.
  const parts = bytes && body !== '' ? [info, bytes] : [info];
  const items = parts.flatMap(part => [encoder.encode(`${part.length}:`), part]);
  return concat(encoder.encode('l'), ...items, encoder.encode('e')) as Uint8Array<ArrayBuffer>;
}

export const OnionV4 = { decodeV4Response, parseStatusCodeFromV4Request };

/** Decodes an answer. Returns undefined if its format is invalid. */
function decodeV4Response({
  bodyBinary: bytes,
}: {
  bodyBinary: Uint8Array;
}): DecodedV4Response | undefined {
  if (decoder.decode(bytes.subarray(0, 1)) !== 'l' || decoder.decode(bytes.subarray(-1)) !== 'e') {
    log.error(
      'decodeV4Response: response is missing prefix and suffix characters - Dropping response',
    );
    return undefined;
  }
  try {
    const info = readItem(bytes, 1);
    const { bytes: bodyBinary } = readItem(bytes, info.end);
    const metadata = JSON.parse(decoder.decode(info.bytes)) as DecodedV4Response['metadata'];
    const bodyContentType = metadata.headers?.['content-type'];
    return {
      metadata,
      body: parseBody(bodyContentType, bodyBinary),
      bodyContentType,
      bodyBinary: bodyBinary.slice(),
    };
  } catch (error) {
    log.warn('failed to decodeV4Response:', (error as Error).message);
    return undefined;
  }
}

/** Returns the `status_code` inside a server's JSON body. */
function parseStatusCodeFromV4Request(
  result: { body: unknown } | null | undefined,
): number | undefined {
  const status = (result?.body as { status_code?: unknown } | null | undefined)?.status_code;
  return typeof status === 'number' ? status : undefined;
}

/**
 * Reads one item of a list: its length, a colon and its bytes. Returns no bytes if the item is missing, as in
 * an answer without a body.
 */
function readItem(bytes: Uint8Array, start: number) {
  const colon = bytes.indexOf(COLON, start);
  if (colon < 0) return { bytes: new Uint8Array(0), end: start };
  const digits = decoder.decode(bytes.subarray(start, colon));
  if (!/^\d*$/.test(digits)) throw new Error('a length is not a number');
  const end = colon + 1 + Number(digits);
  // The item must end before the last byte, which is the "e" that ends the list.
  if (end >= bytes.length) throw new Error('the answer ends too early');
  return { bytes: bytes.subarray(colon + 1, end), end };
}

function parseBody(contentType: string | undefined, bytes: Uint8Array): unknown {
  switch (contentType) {
    case 'application/json':
      return JSON.parse(decoder.decode(bytes));
    case 'text/plain; charset=utf-8':
      return { plainText: decoder.decode(bytes) };
    case 'application/octet-stream':
      return undefined;
    case 'text/html; charset=utf-8':
      log.warn('decodeV4Response: received raw html:', excerpt(decoder.decode(bytes)));
      return undefined;
    default:
      log.warn(`decodeV4Response: unhandled content type "${contentType}"`);
      return undefined;
  }
}
