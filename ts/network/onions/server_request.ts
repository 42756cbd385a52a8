/** Builds the requests that the last node of an onion path forwards to servers. */
import { PROTOCOLS } from '../../util/constants';
import type { FinalRelayOptions } from './onion_layers';
import type { V4Request } from './onionv4';

export interface ServerFetchOptions {
  /** The only format that servers accept. */
  useV4: true;
  /** Defaults to GET. */
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array | null;
}

const HTTP_PORT = 80;
/** If a URL path contains this part, servers expect the emoji itself, not its URL encoding. */
const DECODED_ENDPOINT = '/reaction';

/**
 * Returns the URL path as the server receives it, which is also the text to sign. Paths of reactions are
 * decoded, all others unchanged.
 */
export function endpointRequiresDecoding(endpoint: string): string {
  return endpoint.includes(DECODED_ENDPOINT) ? decodeURIComponent(endpoint) : endpoint;
}

/** Builds a request to this URL. Leaves out the URL's fragment, which may contain keys. */
export function buildSendViaOnionPayload(
  url: URL,
  { method = 'GET', headers = {}, body }: ServerFetchOptions,
): V4Request {
  const endpoint = endpointRequiresDecoding(url.pathname + url.search);
  return { method, body, endpoint, headers };
}

export function describeServer({ protocol, hostname: host, port }: URL): FinalRelayOptions {
  return protocol === PROTOCOLS.HTTP
    ? { host, protocol: 'http', port: port ? Number(port) : HTTP_PORT }
    : { host };
}
