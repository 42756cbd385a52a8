/** What a server is asked, in the form in which the last node of a path passes it on. */
import { PROTOCOLS } from '../../util/constants';
import type { FinalRelayOptions } from './onion_layers';
import type { V4Request } from './onionv4';

export interface ServerFetchOptions {
  /** Servers know no other form of requests. */
  useV4: true;
  /** GET by default */
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array | null;
}

const HTTP_PORT = 80;
/** Servers want reactions in these paths as they are written. */
const DECODED_ENDPOINT = '/reaction';

/** Whoever signs a path has to sign what this gives, since it is what goes out. */
export function endpointRequiresDecoding(endpoint: string): string {
  return endpoint.includes(DECODED_ENDPOINT) ? decodeURIComponent(endpoint) : endpoint;
}

/** Without the fragment, which may hold keys. */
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
