import type { RelayAddress } from '../own_contract';
import { callRuntime } from './own_calls';

/**
 * Pages look up no host names, not even for calls. This puts addresses in place of the names of
 * relays. A name that nobody knows stays as it is, and the call goes on without that relay.
 */
export function resolveIceServers(servers: RTCIceServer[]): Promise<RTCIceServer[]> {
  return Promise.all(
    servers.map(async server => {
      const urls = await Promise.all([server.urls].flat().map(resolveUrl));
      return { ...server, urls: urls.flat() };
    }),
  );
}

/** "turn:relay.example:3478?transport=udp" once for each address of the relay. */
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
 * Pages reach no relay over TCP or TLS either. This gives the ports on this computer that lead to such
 * relays, and leaves the others out. `name` is that of the
 * certificate, where URLs hold addresses.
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
