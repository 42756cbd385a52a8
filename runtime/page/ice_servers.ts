import type { RelayAddress } from '../channel/own_contract';
import { callRuntime } from './own_calls';

/**
 * Replaces the host names of relays by addresses, because pages cannot look up names. A name that cannot be
 * found is kept. The call then works without that relay.
 */
export function resolveIceServers(servers: RTCIceServer[]): Promise<RTCIceServer[]> {
  return Promise.all(
    servers.map(async server => {
      const urls = await Promise.all([server.urls].flat().map(resolveUrl));
      return { ...server, urls: urls.flat() };
    }),
  );
}

/** Replaces the host name by its IP address. Returns one URL for each address that the host has. */
async function resolveUrl(url: string): Promise<string[]> {
  const [, scheme, host, rest] = /^(\w+:)([^:?[\]]+)(.*)$/.exec(url) ?? [];
  if (!scheme || !host) return [url];
  const addresses = await callRuntime('runtime:resolve-host', host).catch(() => [host]);
  return addresses.map(address => {
    const isVersion6 = address.includes(':');
    return `${scheme}${isVersion6 ? `[${address}]` : address}${rest}`;
  });
}

/**
 * Returns a local UDP port for each relay over TCP or TLS, because pages can only reach relays over UDP.
 * Leaves out all other relays. `name` is the host name in the relay's certificate, in case the URL contains
 * an IP address.
 */
export async function bridgeIceServers(
  servers: Array<RTCIceServer & { name?: string }>,
): Promise<RTCIceServer[]> {
  const bridged = servers.map(async ({ name, ...server }) => {
    const relays = [server.urls].flat().flatMap(url => readStreamRelay(url, name));
    const ports = await Promise.all(
      relays.map(relay => callRuntime('runtime:bridge-relay', relay)),
    );
    return { ...server, urls: ports.map(port => `turn:127.0.0.1:${port}?transport=udp`) };
  });
  return (await Promise.all(bridged)).filter(({ urls }) => urls.length > 0);
}

function readStreamRelay(url: string, name?: string): RelayAddress[] {
  const parts = /^(turns?):(\[[^\]]+\]|[^:?]+)(?::(\d+))?(?:\?transport=(\w+))?$/.exec(url);
  if (!parts) return [];
  const [, scheme, host, port, transport = scheme === 'turns' ? 'tcp' : 'udp'] = parts;
  if (transport !== 'tcp') return [];
  const isSecure = scheme === 'turns';
  const usualPort = isSecure ? 5349 : 3478;
  return [{ host: host.replace(/[[\]]/g, ''), port: Number(port ?? usualPort), isSecure, name }];
}
